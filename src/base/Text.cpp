#include "base/Text.h"

#include <charconv>

std::string_view trim(std::string_view text, std::string_view removeChars) {
    const auto first = text.find_first_not_of(removeChars);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(removeChars) - first + 1);
}

std::size_t utf16Length(std::string_view text) {
    std::size_t length = 0;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if ((byte & 0xC0) != 0x80) ++length;  // the first byte of a character
        if (byte >= 0xF0) ++length;           // one that takes two units
    }
    return length;
}

std::string decimalText(double number) {
    char text[400];  // the largest real has 309 digits
    const auto end = std::to_chars(text, text + sizeof(text), number, std::chars_format::fixed).ptr;
    return number == 0 ? "0" : std::string(text, end);
}

std::string_view getSimpleClassName(std::string_view qualifiedName) {
    const auto package = qualifiedName.rfind("::");
    return package == qualifiedName.npos ? qualifiedName : qualifiedName.substr(package + 2);
}
