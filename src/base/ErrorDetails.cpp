/*
 * Takes the text of an error and its stack apart into plain fields: the text is cut into lines,
 * and each line that holds "at " is parsed into class, method, file and line number.
 */
#include "base/ErrorDetails.h"

#include <charconv>

#include "base/Text.h"

StackLine::StackLine(std::string_view line) {
    constexpr std::string_view opening = "\tat";
    const auto brackets = line.find("()");
    const auto slash = line.find('/');
    const std::string_view place =
        trim(line.substr(std::min(opening.size(), line.size()), std::min(slash, brackets) - opening.size()));
    className = place;

    // npos is the largest value, so a missing mark sorts last. With the slash at 16 and "()" at
    // 21, "net::Framing" is the class and "read()" the method.
    if (slash < brackets) {
        if (brackets != line.npos) methodName = line.substr(slash + 1, brackets + 2 - slash - 1);
    } else if (brackets != line.npos) {  // a plain function: its package stands for the class
        methodName = std::string(::getSimpleClassName(place)) + "()";
    }

    const auto bracket = line.find('['), colon = line.rfind(':');
    if (bracket == line.npos || colon == line.npos || colon < bracket) return;
    fileName = line.substr(bracket + 1, colon - bracket - 1);
    // from_chars leaves its target alone when no digit follows the colon, so that case ends as 0,
    // not -1.
    lineNumber = 0;
    std::from_chars(line.data() + colon + 1, line.data() + line.size(), lineNumber);
}

std::string_view StackLine::getSimpleClassName() const {
    const std::string_view name = ::getSimpleClassName(className);
    return name.empty() ? std::string_view(className) : name;
}

ErrorDetails::ErrorDetails(std::string_view errorMessage, std::string_view stackText,
                           bool onlyParseFirstStackLine)
    : message(errorMessage), className(stackText.substr(0, stackText.find(": "))) {
    while (!stackText.empty()) {
        const auto end = stackText.find('\n');
        const std::string_view line = stackText.substr(0, end);
        if (line.find("at ") != line.npos) stackTrace.emplace_back(line);
        // Has to return before the prefix is removed: npos + 1 is 0, which would cut off nothing
        // and loop forever.
        if (end == stackText.npos || (onlyParseFirstStackLine && !stackTrace.empty())) return;
        stackText.remove_prefix(end + 1);
    }
}
