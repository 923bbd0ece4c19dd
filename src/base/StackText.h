#pragma once

#include <exception>
#include <string>

#include "base/Error.h"

// The readable name of the error's class.
std::string classNameOf(const std::exception& error);

// Where a piece of code stands: "net::Framing" and "read", for a plain function without a class.
struct CodePlace {
    explicit CodePlace(const SourceLocation& where);
    std::string className;
    std::string methodName;
};

// "Error: message", and below it the place that threw: "\tat package::Class/method()[File.cpp:12]".
std::string stackText(const std::exception& error);
