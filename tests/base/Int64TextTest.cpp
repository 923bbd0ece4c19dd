/*
 * Checks that decimal and 0x text, with or without a minus, gives exactly the 64-bit number it
 * names, and that anything else throws Error.
 */
#include "base/Int64Text.h"

#include <gtest/gtest.h>

#include <limits>

TEST(Int64Text, isExactOrAnError) {
    EXPECT_EQ(int64From("9223372036854775807"), std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(int64From("-0x8000000000000000"), std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(int64From("0xfF"), 255);
    // The last text is one above the maximum, which must not wrap around.
    for (const char* text : {"", "-", "0x", "12x", " 12", "+12", "1e3", "--1", "0x-1", "9223372036854775808"})
        EXPECT_THROW(int64From(text), Error) << text;
}
