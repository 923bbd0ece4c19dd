#pragma once

#include <charconv>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/Error.h"

// The number that a text is, decimal or behind "0x". Throws if it is anything else.
inline std::int64_t int64From(std::string_view text) {
    const bool isNegative = text.starts_with('-');
    std::string_view digits = text.substr(isNegative ? 1 : 0);
    const bool isHexadecimal = digits.starts_with("0x");
    if (isHexadecimal) digits.remove_prefix(2);
    const std::string number = (isNegative ? "-" : "") + std::string(digits);
    const char* const end = number.data() + number.size();
    std::int64_t value = 0;
    const auto read = std::from_chars(number.data(), end, value, isHexadecimal ? 16 : 10);
    if (read.ec != std::errc() || read.ptr != end || digits.starts_with('-'))
        throw Error("\"" + std::string(text) + "\" is no whole number");
    return value;
}
