#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Numbers as the player reads them.
namespace NumberUtil {

// For counters that must stay short: 99,999 · 100k · 100,000k · 100m. A number is shortened when it is above
// ten to the exponent; what is cut off is lost, not rounded.
std::string prettyFormat(double number, std::string_view separator = ",",
                         std::string_view thousandSuffix = "k", std::string_view millionSuffix = "m",
                         int thousandExponent = 5, int millionExponent = 8);

// "1 234 567"
std::string format(std::int64_t number, std::string_view separator = " ");

// Rounded, halves up. In SI style 1.234.567,89, else 1 234 567.89.
std::string numberFormat(double number, int maxDecimals = 2, bool forceDecimals = false, bool siStyle = true);

// Empty for 0 and below.
std::string toRoman(int number);

// Zeros in front until the text is `width` long. A longer text stays as it is.
std::string zeroPad(std::string_view text, std::size_t width);
std::string zeroPad(std::int64_t number, std::size_t width);

// A whole number from min to max, both included. For looks only: no battle may depend on it.
int randRange(int min, int max);

}  // namespace NumberUtil
