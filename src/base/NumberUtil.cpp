#include "base/NumberUtil.h"

#include <cmath>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "base/Text.h"

namespace NumberUtil {
namespace {

// `whole` is digits, perhaps with a minus in front.
std::string grouped(std::string whole, std::string_view separator) {
    const std::size_t firstDigit = whole.starts_with('-') ? 1 : 0;
    for (std::size_t at = whole.size(); at > firstDigit + 3;) {
        at -= 3;
        whole.insert(at, separator);
    }
    return whole;
}

}  // namespace

std::string prettyFormat(double number, std::string_view separator, std::string_view thousandSuffix,
                         std::string_view millionSuffix, int thousandExponent, int millionExponent) {
    std::string_view suffix;
    if (number > std::pow(10, millionExponent)) {
        number /= 1'000'000;
        suffix = millionSuffix;
    } else if (number > std::pow(10, thousandExponent)) {
        number /= 1000;
        suffix = thousandSuffix;
    }
    return format(toInt32(number), separator) + std::string(suffix);
}

std::string format(std::int64_t number, std::string_view separator) {
    return grouped(std::to_string(number), separator);
}

std::string numberFormat(double number, int maxDecimals, bool forceDecimals, bool siStyle) {
    const double factor = std::pow(10, maxDecimals);
    const std::string text = decimalText(roundHalfUp(number * factor) / factor);
    const auto point = text.find('.');
    std::string decimals = point == text.npos ? "" : text.substr(point + 1);
    if (forceDecimals) decimals.resize(static_cast<std::size_t>(maxDecimals), '0');

    const std::string whole = grouped(text.substr(0, point), siStyle ? "." : " ");
    return decimals.empty() ? whole : whole + (siStyle ? ',' : '.') + decimals;
}

std::string toRoman(int number) {
    struct Letters {
        int value;
        const char* text;
    };
    static constexpr Letters table[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
                                        {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
                                        {5, "V"},    {4, "IV"},   {1, "I"}};
    std::string roman;
    for (const Letters& letters : table)
        for (; number >= letters.value; number -= letters.value) roman += letters.text;
    return roman;
}

std::string zeroPad(std::string_view text, std::size_t width) {
    return std::string(width > text.size() ? width - text.size() : 0, '0') + std::string(text);
}

std::string zeroPad(std::int64_t number, std::size_t width) {
    return zeroPad(std::to_string(number), width);
}

int randRange(int min, int max) {
    return toInt32(std::floor(randomLooks().next() * (max - min + 1.0))) + min;
}

}  // namespace NumberUtil
