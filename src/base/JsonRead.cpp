/*
 * Parses JSON text and reads values out of the result with forgiving conversions. The number
 * readers that take a key find the member through jsonMember, then pass it to the reader for a
 * bare value. Whole numbers are read exactly where possible and otherwise go through jsonReal,
 * which also understands hexadecimal text. A value of the wrong kind becomes 0, so a caller who
 * must tell the two apart has to look at the member itself.
 */
#include "base/JsonRead.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "base/Error.h"
#include "base/Numbers.h"
#include "base/Text.h"

Json parseJson(std::string_view text, std::string_view name) {
    try {
        // Lists within lists, thousands deep, would later overflow the stack of whoever walks through them.
        return Json::parse(text, [&](int depth, Json::parse_event_t, const Json&) {
            // An Error is no Json::exception, so it passes the catch below unchanged.
            if (depth > 100) throw Error(std::string(name) + " is nested too deep");
            return true;
        });
    } catch (const Json::exception& error) {
        throw Error(std::string(name) + " is no JSON: " + error.what());
    }
}

// The pointer leads into `object` and holds only while that is neither changed nor destroyed.
const Json* jsonMember(const Json& object, std::string_view key) {
    if (!object.is_object()) return nullptr;
    const auto found = object.find(key);
    return found == object.end() ? nullptr : &*found;
}

std::int32_t jsonInt(const Json& object, std::string_view key) {
    return toInt32(static_cast<double>(jsonInt64(object, key)));
}

std::int64_t jsonInt64(const Json& object, std::string_view key) {
    const Json* value = jsonMember(object, key);
    return value ? jsonInt64(*value) : 0;
}

std::int64_t jsonInt64(const Json& value) {
    constexpr std::int64_t most = std::numeric_limits<std::int64_t>::max();
    // Asked first, because is_number_integer is true for unsigned values too. Whatever exceeds
    // 2^63 - 1 is held at that.
    if (value.is_number_unsigned())
        return static_cast<std::int64_t>(std::min<std::uint64_t>(value.get<std::uint64_t>(), most));
    if (value.is_number_integer()) return value.get<std::int64_t>();
    if (value.is_string()) {
        // A real could not hold all of its digits.
        const std::string_view text = trim(value.get_ref<const std::string&>());
        std::int64_t whole = 0;
        const auto read = std::from_chars(text.data(), text.data() + text.size(), whole);
        // "9007199254740993" keeps its last digit, which a double would turn into a 2. "12.7" and
        // "0xFF" are not read to their end here; they go on to jsonReal and come out as 12 and
        // 255.
        if (read.ec == std::errc{} && read.ptr == text.data() + text.size()) return whole;
    }
    const double number = jsonReal(value);
    // 2^63 and above do not fit. Not a number compares false.
    if (number >= 9223372036854775808.0) return most;
    return number >= -9223372036854775808.0 ? static_cast<std::int64_t>(number) : 0;
}

double jsonReal(const Json& object, std::string_view key) {
    const Json* value = jsonMember(object, key);
    return value ? jsonReal(*value) : std::numeric_limits<double>::quiet_NaN();
}

double jsonReal(const Json& value) {
    if (value.is_number()) return value.get<double>();
    if (value.is_boolean()) return value.get<bool>() ? 1 : 0;
    if (!value.is_string()) return 0;

    const std::string_view text = trim(value.get_ref<const std::string&>());
    const char* const end = text.data() + text.size();
    // from_chars accepts no prefix, so the digits start two characters in. "0x" alone gives 0.
    if (text.starts_with("0x") || text.starts_with("0X")) {
        std::uint64_t number = 0;
        const auto read = std::from_chars(text.data() + 2, end, number, 16);
        return read.ec == std::errc{} && read.ptr == end ? static_cast<double>(number) : 0;
    }
    double number = 0;
    const auto read = std::from_chars(text.data(), end, number);
    // The whole text has to be a number: "12px" gives 0, not 12.
    return read.ec == std::errc{} && read.ptr == end ? number : 0;
}

std::string jsonText(const Json& object, std::string_view key) {
    const Json* value = jsonMember(object, key);
    if (!value || value->is_null()) return {};
    return value->is_string() ? value->get<std::string>() : value->dump();
}

bool jsonIsTrue(const Json& object, std::string_view key) {
    const Json* value = jsonMember(object, key);
    return value && value->is_boolean() && value->get<bool>();
}
