/*
 * Checks base64 in both directions against one table, so the two functions must be exact inverses,
 * and checks that malformed text throws Error.
 */
#include "base/Base64.h"

#include <gtest/gtest.h>

TEST(Base64, goesThereAndBack) {
    struct Case {
        Bytes bytes;
        const char* text;
    };
    const Case cases[] = {
        {{}, ""}, {{0x0A, 0x00, 0x1A, 0x00}, "CgAaAA=="}, {{0xFB, 0xFF}, "+/8="}, {{'M', 'a', 'n'}, "TWFu"}};
    for (const Case& c : cases) {
        EXPECT_EQ(toBase64(c.bytes), c.text);
        EXPECT_EQ(fromBase64(c.text), c.bytes);
    }
    // A length that is no multiple of four, a sign outside the alphabet, and padding in front.
    for (const char* nonsense : {"TWF", "TW*u", "=AAA"})
        EXPECT_THROW(fromBase64(nonsense), Error) << nonsense;
}
