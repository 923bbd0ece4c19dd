#pragma once

#include <optional>
#include <span>
#include <string>

// What the program was told at its start.
struct CommandLine {
    // An answer that the program gives instead of starting, and whether it is one to a mistake.
    std::optional<std::string> answer;
    bool isMistake = false;

    std::string dataDir;  // empty: the usual places
};

// Settings go into the environment, where whoever first asks for one will find it.
CommandLine readCommandLine(std::span<const char* const> arguments);
