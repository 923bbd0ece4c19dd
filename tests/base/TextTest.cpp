/*
 * Checks the small helpers for text: trimming, counting, validating and writing it, the rules of
 * languages for capitals and order, the two-way map and the MD5 digest. Strings are UTF-8 bytes,
 * so many cases are letters of more than one byte or sequences that are broken.
 */
#include "base/Text.h"

#include <gtest/gtest.h>

#include "base/BiMap.h"
#include "base/Languages.h"
#include "base/Md5.h"

TEST(Text, trimsOnlyTheEnds) {
    EXPECT_EQ(trim("  hello world \n"), "hello world");
    EXPECT_EQ(trim("\t\t"), "");
    EXPECT_EQ(trim(""), "");
}

TEST(Text, countsUtf16Units) {
    EXPECT_EQ(utf16Length("abc"), 3u);
    EXPECT_EQ(utf16Length("Türkçe"), 6u);
    // The euro sign is one unit, the emoji lies beyond U+FFFF and needs a pair, which makes 3.
    EXPECT_EQ(utf16Length("€😀"), 3u);
}

TEST(Text, isMoreThanBytes) {
    EXPECT_TRUE(isUtf8("Türkçe €😀"));
    // In turn: a continuation byte without a start, a character that is cut off, a start without
    // its continuation, a slash in more bytes than needed, half of a surrogate pair, and a byte
    // that UTF-8 never uses.
    for (const char* bytes :
         {"\x80", "cut off \xE2\x82", "\xC3(", "long \xC0\xAF", "half a pair \xED\xA0\x80", "\xFF"})
        EXPECT_FALSE(isUtf8(bytes)) << bytes;
}

TEST(Text, isALineIfSomethingStandsOnIt) {
    // An invisible joiner does no harm between visible letters.
    for (const char* text : {"Hi", "😀", "a\u200Db", "¿", "城"}) EXPECT_TRUE(isLine(text)) << text;
    // Blank or invisible characters alone make no line, nor does text with a line break. The
    // message tells the length, since the text itself could not be seen.
    for (const char* text : {"", " ", "a\nb", "\u200B", "\u3164\u00A0", "\u2800", "\uFFFC", "\u202E\uFE0F"})
        EXPECT_FALSE(isLine(text)) << decimalText(utf16Length(text));
}

TEST(Text, writesNumbersWithoutExponent) {
    EXPECT_EQ(decimalText(0.1), "0.1");
    EXPECT_EQ(decimalText(100000), "100000");
    // The sign of a negative zero is dropped.
    EXPECT_EQ(decimalText(-0.0), "0");
    EXPECT_EQ(decimalText(1e20), "100000000000000000000");
}

TEST(Text, dropsThePackageOfAClassName) {
    // What counts is the last "::"; the dots before it go with the rest.
    EXPECT_EQ(getSimpleClassName("varn.protobuf.messages::MoveMessage"), "MoveMessage");
    EXPECT_EQ(getSimpleClassName("MoveMessage"), "MoveMessage");
}

TEST(Languages, followTheirOwnRulesForCapitals) {
    // The sharp s has no single capital in the usual mapping and stays, as do signs without case
    // and incomplete bytes.
    EXPECT_EQ(Languages::ENGLISH.toUpperCase("istanbul éß€😀"), "ISTANBUL Éß€😀");
    EXPECT_EQ(Languages::TURKISH.toUpperCase("istanbul"), "İSTANBUL");
    EXPECT_EQ(Languages::TURKISH.toLowerCase("IĞDIR"), "ığdır");
    EXPECT_EQ(Languages::ENGLISH.toUpperCase("broken \xE2\x82"), "BROKEN \xE2\x82");
}

TEST(Languages, followTheirOwnOrder) {
    // In each row the first word comes before the second, and both directions are compared. By
    // bytes, "Banana" would precede "apple", and "zèbre" would precede "été". English treats the
    // two kinds of i alike, so k before s decides; Turkish puts the dotless one first.
    const struct Case {
        const char* what;
        const Language& language;
        const char *first, *second;
    } cases[] = {
        {"capitals count last", Languages::ENGLISH, "apple", "Banana"},
        {"an accent is no letter of its own", Languages::FRENCH, "été", "zèbre"},
        {"the i with a dot", Languages::ENGLISH, "iki", "ısı"},
        {"comes after the one without", Languages::TURKISH, "ısı", "iki"},
    };
    for (const Case& c : cases) {
        EXPECT_LT(c.language.collator.compare(c.first, c.second), 0) << c.what;
        EXPECT_GT(c.language.collator.compare(c.second, c.first), 0) << c.what;
    }
    EXPECT_EQ(Languages::ENGLISH.collator.compare("Varn", "Varn"), 0);
}

TEST(Languages, fallBackToEnglish) {
    EXPECT_EQ(Languages::determineLanguage("ar").webApiId, "8");
    EXPECT_EQ(Languages::determineLanguage("xx").id, "en");
}

TEST(BiMap, refusesAKeyOrValueThatIsThere) {
    BiMap<std::string, int> map;
    map.put("gold", 1);
    // Keys and values are both unique, so that either side can be looked up. A refused put()
    // leaves the map as it was: 1 still belongs to gold, and 2 has no key.
    EXPECT_THROW(map.put("gold", 2), Error);
    EXPECT_THROW(map.put("iron", 1), Error);
    EXPECT_EQ(map.getKey(1), "gold");
    EXPECT_EQ(map.getKey(2), std::nullopt);

    // Returns the key that was removed and frees both sides, so iron may now take the 1 it was
    // refused before.
    EXPECT_EQ(map.removeByValue(1), "gold");
    map.put("iron", 1);
    EXPECT_EQ(map.getValue("iron"), 1);
    EXPECT_FALSE(map.hasKey("gold"));
}

TEST(Md5, digests) {
    EXPECT_EQ(md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
}
