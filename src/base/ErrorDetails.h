#pragma once

#include <string>
#include <string_view>
#include <vector>

// One place of a stack text: "\tat net::Framing/read()[Framing.cpp:12]".
struct StackLine {
    std::string className;
    std::string fileName;
    int lineNumber = -1;     // -1 if the line tells none
    std::string methodName;  // with its brackets

    explicit StackLine(std::string_view line);
    std::string_view getSimpleClassName() const;
};

// An error taken apart for a report.
struct ErrorDetails {
    std::string message;
    std::string className;
    std::vector<StackLine> stackTrace;

    ErrorDetails(std::string_view errorMessage, std::string_view stackText,
                 bool onlyParseFirstStackLine = false);
};
