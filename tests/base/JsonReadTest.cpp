/*
 * Checks how lenient the readers of object fields are: each value is parsed, put under one key and
 * read as a 32-bit and as a 64-bit integer.
 */
#include "base/JsonRead.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

TEST(JsonRead, takesNumbersAsTheyCome) {
    constexpr auto most = std::numeric_limits<std::int64_t>::max();
    struct Case {
        const char* what;
        const char* value;
        std::int32_t asInt;
        std::int64_t asInt64;
    };
    // Too large values stop at the maximum of the type asked for. 9007199254740993 is 2^53 + 1,
    // which a double cannot hold, so a detour through one would end in ...992.
    const Case cases[] = {
        {"a fraction is cut", "-7.9", -7, -7},
        {"null", "null", 0, 0},
        {"a flag", "true", 1, 1},
        {"text", "\" 12 \"", 12, 12},
        {"hexadecimal text", "\"0xFF\"", 255, 255},
        {"no number", "\"twelve\"", 0, 0},
        {"an id keeps its last digit", "9007199254740993", 2147483647, 9007199254740993},
        {"also as text", "\"9007199254740993\"", 2147483647, 9007199254740993},
        {"too large", "18446744073709551615", 2147483647, most},
        {"a list", "[1]", 0, 0},
    };
    for (const Case& c : cases) {
        const Json object{{"n", Json::parse(c.value)}};
        EXPECT_EQ(jsonInt(object, "n"), c.asInt) << c.what;
        EXPECT_EQ(jsonInt64(object, "n"), c.asInt64) << c.what;
    }
    // Integers fall back to 0 even when the value is no object at all. A missing real is NaN
    // instead, which tells it from a real 0.
    EXPECT_EQ(jsonInt(Json::array(), "n"), 0);
    EXPECT_TRUE(std::isnan(jsonReal(Json::object(), "n"))) << "absent";
}
