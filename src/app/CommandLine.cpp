#include "app/CommandLine.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <optional>
#include <string_view>

#include "services/ApplicationUtil.h"
#include "services/Constants.h"

namespace {

// Beside those of the game: what the platform asks for itself.
constexpr struct {
    std::string_view name, meaning;
} platformSettings[] = {
    {"ASSETS", "the folder with the pictures and sounds; empty: the one that came with the game"},
    {"DPI", "dots per inch of the screen, if the system is wrong about it"},
    {"ADVERTISING_ID", "makes a developer's device known"},
};

std::string help() {
    std::string text =
        "Varn, a game of cities and battles.\n\n"
        "To join a friend, start it with the address of the friend's machine:\n"
        "  ./play --set WEB_API_END_POINT_URL=http://my-pc:7420/api\n\n"
        "  --help             shows this\n"
        "  --version          tells the version\n"
        "  --data-dir FOLDER  keeps everything there instead of in your home folder\n"
        "  --set NAME=VALUE   changes a setting for this time, as the environment variable VARN_NAME does\n\n"
        "Settings for developers:\n";
    for (const Constants::Setting& setting : Constants::settings()) {
        text += "  " + std::string(setting.name) + "\n      " + std::string(setting.meaning);
        if (!setting.otherwise.empty()) text += "\n      (" + std::string(setting.otherwise) + ")";
        text += "\n";
    }
    for (const auto& [name, meaning] : platformSettings)
        text += "  " + std::string(name) + "\n      " + std::string(meaning) + "\n";
    return text;
}

bool isSetting(std::string_view name) {
    const auto isIt = [&](const auto& setting) { return setting.name == name; };
    return std::ranges::any_of(Constants::settings(), isIt) || std::ranges::any_of(platformSettings, isIt);
}

CommandLine mistake(const std::string& what) {
    return {what + " See --help.\n", true, {}};
}

// What is wrong with it, if anything.
std::optional<CommandLine> set(std::string_view assignment) {
    const auto equals = assignment.find('=');
    if (equals == 0 || equals == assignment.npos)
        return mistake("--set needs NAME=VALUE, not \"" + std::string(assignment) + "\".");
    std::string name(assignment.substr(0, equals));
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::toupper(c); });
    if (!isSetting(name)) return mistake("Varn has no setting " + name + ".");
    setenv(("VARN_" + name).c_str(), std::string(assignment.substr(equals + 1)).c_str(), 1);
    return {};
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
            return mistake("There is no option " + std::string(option) + ".");
        if (++i == arguments.size() || !*arguments[i])
            return mistake(std::string(option) + " needs a value.");
        if (option == "--data-dir")
            result.dataDir = arguments[i];
        else if (const auto wrong = set(arguments[i]))
            return *wrong;
    }
    return result;
}
