/*
 * Checks how numbers become text for display: shortened, grouped, rounded, as Roman numerals and
 * padded, with the edge cases in tables. The last test draws random numbers and looks at the range
 * they cover.
 */
#include "base/NumberUtil.h"

#include <gtest/gtest.h>

using namespace NumberUtil;

TEST(NumberUtil, shortensCounters) {
    // A limit itself still belongs to the smaller unit: 100000 is written out, and 100001 becomes
    // 100k; likewise 100000000 is 100,000k, and one more makes it 100m. Fractions are cut, as
    // 1234.5 shows.
    const struct {
        double number;
        const char* text;
    } cases[] = {{99999, "99,999"},       {100000, "100,000"}, {100001, "100k"},    {123456, "123k"},
                 {100000000, "100,000k"}, {100000001, "100m"}, {123456789, "123m"}, {1234.5, "1,234"}};
    for (const auto& c : cases) EXPECT_EQ(prettyFormat(c.number), c.text);
}

TEST(NumberUtil, groupsDigits) {
    // Groups are counted from the right, and a minus is no digit: -123 gets no space after its
    // sign.
    const struct {
        int number;
        const char* text;
    } cases[] = {{0, "0"},       {100, "100"},     {123, "123"}, {1000, "1 000"}, {1234567, "1 234 567"},
                 {-123, "-123"}, {-1234, "-1 234"}};
    for (const auto& c : cases) EXPECT_EQ(format(c.number), c.text);
}

TEST(NumberUtil, roundsDecimals) {
    // siStyle puts points between groups and a comma before the decimals, otherwise it is spaces
    // and a point. Zeros at the end vanish unless forceDecimals keeps them. A half goes upwards,
    // not away from zero: 12.5 hundredths become 13, but -12.5 become -12. Both are exact in
    // binary, so these are true halves.
    const struct {
        double number;
        bool forceDecimals, siStyle;
        const char* text;
    } cases[] = {
        {1234567.891, false, true, "1.234.567,89"},
        {1234567.891, false, false, "1 234 567.89"},
        {1234, false, true, "1.234"},
        {2.999, false, false, "3"},
        {12.3456, false, false, "12.35"},
        {-1234.5, false, false, "-1 234.5"},
        {1.5, true, false, "1.50"},
        {5, true, true, "5,00"},
        {0.125, false, false, "0.13"},
        {-0.125, false, false, "-0.12"},
        {100000, false, false, "100 000"},
    };
    for (const auto& c : cases) EXPECT_EQ(numberFormat(c.number, 2, c.forceDecimals, c.siStyle), c.text);
}

TEST(NumberUtil, writesRomanNumerals) {
    // Zero and negative numbers have no numeral and give an empty text. Beyond 3999 the M is
    // simply repeated.
    const struct {
        int number;
        const char* text;
    } cases[] = {{-1, ""},      {0, ""}, {14, "XIV"}, {800, "DCCC"}, {1994, "MCMXCIV"}, {3999, "MMMCMXCIX"},
                 {4000, "MMMM"}};
    for (const auto& c : cases) EXPECT_EQ(toRoman(c.number), c.text);
}

TEST(NumberUtil, padsWithZeros) {
    EXPECT_EQ(zeroPad(42, 5), "00042");
    // The length is a minimum; longer text is not cropped.
    EXPECT_EQ(zeroPad("123456", 5), "123456");
}

TEST(NumberUtil, drawsFromTheWholeRange) {
    // Both ends belong to the range. Adding 1 turns -1 to 1 into the indices 0 to 2. With equal
    // odds, 200 draws practically cannot miss one of three values.
    bool seen[3] = {};
    for (int i = 0; i < 200; ++i) seen[randRange(-1, 1) + 1] = true;
    EXPECT_TRUE(seen[0] && seen[1] && seen[2]);
}
