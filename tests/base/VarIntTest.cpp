/*
 * Pins the variable-length integer encoding both ways: a value must give exactly the listed bytes,
 * the computed size must match their count, and parsing must restore the value.
 */
#include "base/VarInt.h"

#include <gmock/gmock.h>

TEST(VarInt, isAsShortAsCanBe) {
    // Seven bits go into a byte, lowest first: 300 is 2 * 128 + 44, hence 0x80 | 44 = 0xAC and
    // then 0x02.
    const struct {
        std::int32_t value;
        Bytes bytes;
    } cases[] = {
        {0, {0x00}},
        {127, {0x7F}},
        {128, {0x80, 0x01}},
        {300, {0xAC, 0x02}},
        {16383, {0xFF, 0x7F}},
        {16384, {0x80, 0x80, 0x01}},
        {2097151, {0xFF, 0xFF, 0x7F}},
        {2097152, {0x80, 0x80, 0x80, 0x01}},
        {268435455, {0xFF, 0xFF, 0xFF, 0x7F}},
        {268435456, {0x80, 0x80, 0x80, 0x80, 0x01}},
        {2147483647, {0xFF, 0xFF, 0xFF, 0xFF, 0x07}},
        {-1, {0xFF, 0xFF, 0xFF, 0xFF, 0x0F}},
        {-128, {0x80, 0xFF, 0xFF, 0xFF, 0x0F}},
    };
    for (const auto& c : cases) {
        ByteBuffer written;
        generateVarint(written, c.value);
        EXPECT_EQ(written.bytes(), c.bytes) << c.value;
        EXPECT_EQ(computeVarintSize(c.value), static_cast<int>(c.bytes.size())) << c.value;
        ByteBuffer read(c.bytes);
        EXPECT_EQ(parseVarint(read), c.value);
    }
}

TEST(VarInt, endsSomewhere) {
    ByteBuffer endless(Bytes(11, 0x80)), cut(Bytes(2, 0x80));
    EXPECT_THAT([&] { parseVarint(endless); }, testing::ThrowsMessage<Error>("Invalid varint byte array"));
    // The parser gives up after ten bytes, leaving the eleventh unread.
    EXPECT_EQ(endless.position, 10u);
    EXPECT_THROW(parseVarint(cut), EndOfData);
}
