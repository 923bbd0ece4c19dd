#include "app/CommandLine.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <string_view>

#include "services/ApplicationUtil.h"
#include "services/Constants.h"

namespace {

std::string help() {
    std::string text =
        "Varn, a game of cities and battles.\n\n"
        "  --help             shows this\n"
        "  --version          tells the version\n"
        "  --data-dir FOLDER  keeps everything there instead of in your home folder\n"
        "  --set NAME=VALUE   changes a setting for this time, as the environment variable VARN_NAME does\n\n"
        "Settings:\n";
    for (const Constants::Setting& setting : Constants::settings()) {
        text += "  " + std::string(setting.name) + "\n      " + std::string(setting.meaning);
        if (!setting.otherwise.empty()) text += "\n      (" + std::string(setting.otherwise) + ")";
        text += "\n";
    }
    return text;
}

bool set(std::string_view assignment) {
    const auto equals = assignment.find('=');
    if (equals == 0 || equals == assignment.npos) return false;
    std::string name = "VARN_" + std::string(assignment.substr(0, equals));
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::toupper(c); });
    setenv(name.c_str(), std::string(assignment.substr(equals + 1)).c_str(), 1);
    return true;
}

CommandLine mistake(const std::string& what) {
    return {what + " Try --help.\n", true, {}};
}

}  // namespace

CommandLine readCommandLine(std::span<const char* const> arguments) {
    CommandLine result;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view option = arguments[i];
        if (option == "--help" || option == "-h") return {help(), false, {}};
        if (option == "--version")
            return {"Varn " + std::string(ApplicationUtil::getVersionLabel()) + "\n", false, {}};

        if (option != "--data-dir" && option != "--set")
            return mistake("Varn does not know the option " + std::string(option) + ".");
        if (++i == arguments.size()) return mistake(std::string(option) + " needs a value behind it.");
        if (option == "--data-dir")
            result.dataDir = arguments[i];
        else if (!set(arguments[i]))
            return mistake("--set needs NAME=VALUE, not \"" + std::string(arguments[i]) + "\".");
    }
    return result;
}
