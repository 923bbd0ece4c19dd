/*
 * Pins down how records become bytes and come back, with the bytes written out by hand. A tag byte
 * is the field's number times 8 plus its wire type: 8 is field 1 as a varint, 18 is field 2 with a
 * length before it, 45 is field 5 in four bytes. The tests go from encoding fresh records through
 * lenient decoding and error texts to limits on size, decoding into a filled record, and the log
 * text. Two of them run tables of cases, where c.what names the case that failed.
 */
#include "wire/Codec.h"

#include <gtest/gtest.h>

#include "wire/Messages.h"

using wire::decode;
using wire::encode;

TEST(Codec, startsRequiredFieldsAsTheSchemaSays) {
    // Field 1 goes out as 1 although nothing has been assigned: a required field is written with
    // its starting value.
    EXPECT_EQ(encode(wire::GetAnnouncementsMessage{}), (Bytes{8, 1}));
    EXPECT_EQ(encode(wire::LoginAsMessage{}), (Bytes{8, 1}));
    // Nothing in this record is both required and unset, so the result is empty and not an error.
    EXPECT_EQ(encode(wire::UserSnapshot{}), Bytes{});
    EXPECT_THROW((void)encode(wire::UserStatusMessage{}), Error)
        << "an id of 64 bits has no value of its own";
}

TEST(Codec, tellsAbsentFromZero) {
    wire::ServerAuthResponseMessage answer;
    EXPECT_FALSE(answer.userId);
    answer.userId = 0;
    // 16 is the tag of field 2. The zero is written because presence decides, not the value.
    EXPECT_EQ(encode(answer), (Bytes{16, 0}));
    EXPECT_TRUE(decode<wire::ServerAuthResponseMessage>(Bytes{16, 0}).userId);
    EXPECT_TRUE(*wire::UserBasicsSnapshot{}.tutorialCompleted) << "its default";
}

// What comes in one way and goes out in another, or not the way it is usually written.
TEST(Codec, readsWhatOthersMayWrite) {
    struct Case {
        const char* what;
        const wire::MessageClass& type;
        Bytes received;
        Bytes sentAgain;
    };
    const auto& achievements = wire::UserAchievementsSnapshot::messageClass;
    const auto& position = wire::ParcelPosition::messageClass;
    const auto& envelope = wire::GenericMessage::messageClass;
    // Varints carry seven bits a byte, lowest first. 0x83 0x80 0x80 0x80 0x10 is 3 + 16 * 2^28, or
    // 2^32 + 3, which leaves 3 in 32 bits; 0xE7 0x07 is 103 + 7 * 128 = 999. In the first case 10
    // 2 1 2 packs two numbers behind one length, and they go out again with a tag 8 for each. In
    // the last, 10 is field 1 with a length where a varint belongs, so it is kept like an unknown
    // field.
    const Case cases[] = {
        {"numbers in one piece, singly and again in one piece",
         achievements,
         {10, 2, 1, 2, 8, 3, 10, 1, 4},
         {8, 1, 8, 2, 8, 3, 8, 4}},
        {"another field between those of a list", achievements, {8, 1, 16, 9, 8, 2}, {8, 1, 8, 2, 16, 9}},
        {"fields in another order", position, {16, 4, 8, 3}, {8, 3, 16, 4}},
        {"a required field is missing", position, {8, 3}, {8, 3, 16, 0}},
        {"only the low 32 bits count", position, {8, 0x83, 0x80, 0x80, 0x80, 0x10, 16, 4}, {8, 3, 16, 4}},
        {"an enumeration's value without a name", envelope, {8, 0xE7, 0x07}, {8, 0xE7, 0x07}},
        {"any number but 0 is true", envelope, {24, 2}, {24, 1}},
        {"unknown fields go out behind the others, as they came",
         position,
         {32, 0x80, 1, 41, 1, 2, 3, 4, 5, 6, 7, 8, 50, 1, 9, 61, 1, 2, 3, 4, 8, 3, 16, 4},
         {8, 3, 16, 4, 32, 0x80, 1, 41, 1, 2, 3, 4, 5, 6, 7, 8, 50, 1, 9, 61, 1, 2, 3, 4}},
        {"so does a known field of a foreign type",
         position,
         {10, 1, 9, 8, 3, 16, 4},
         {8, 3, 16, 4, 10, 1, 9}},
    };
    for (const Case& c : cases) {
        const std::shared_ptr<void> record = c.type.make();
        decode(c.received, c.type, record.get());
        EXPECT_EQ(encode({c.type, record.get()}), c.sentAgain) << c.what;
    }
}

TEST(Codec, saysWhatIsWrong) {
    struct Case {
        const char* what;
        Bytes bytes;  // of a UserStatusResponseMessage
        std::string error;
    };
    // Taken from the exception itself, so a change of its wording needs no change in the table.
    const std::string end = EndOfData().what();
    // The outer 18 opens the snapshot. In 18 4 42 2 8 0x80 the lengths fit, but the innermost
    // number still announces another byte. 0x23 is 4 * 8 + 3. Nine times 255 and a 1 make 2^64 -
    // 1, a length that would wrap around if added to a position. A 64-bit varint takes ten bytes
    // at most, and the last case has eleven.
    const Case cases[] = {
        {"a field comes twice",
         {18, 0, 18, 0},
         "Bad data format: UserStatusResponseMessage.snapshot cannot be set twice."},
        {"an inner record is longer than the rest", {18, 5, 1}, "Invalid message length: 5"},
        {"an inner record ends inside a number", {18, 4, 42, 2, 8, 0x80}, "Invalid nested message"},
        {"a list in one piece ends inside a number",
         {18, 5, 74, 3, 10, 1, 0x80},
         "Invalid packed repeated data"},
        {"a group, which this schema never has", {0x23}, "Invalid wire type: 3"},
        {"the end inside a tag", {0x80}, end},
        {"the end inside a value", {8}, end},
        {"the end inside an unknown text", {50, 9, 1}, end},
        {"a text of nearly 2^64 bytes", {50, 255, 255, 255, 255, 255, 255, 255, 255, 255, 1}, end},
        {"a number without end",
         {8, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 1},
         "Invalid varint byte array"},
    };
    // The try block is the loop's body, so a case that throws does not keep the rest from running.
    for (const Case& c : cases) try {
            static_cast<void>(decode<wire::UserStatusResponseMessage>(c.bytes));
            ADD_FAILURE() << c.what << " was accepted";
        } catch (const Error& error) {
            EXPECT_EQ(error.what(), c.error) << c.what;
        }
}

TEST(Codec, doesNotFillTheMemory) {
    wire::BattleReport report;
    report.battleConfigVersion.edit().clientConfigFiles.resize(1'000);
    wire::GetBattleReportsResponseMessage answer;
    answer.battleReports.resize(1'000, report);
    // Neither list is longer than the 1000 accepted below, but together they hold a million files,
    // and that is refused.
    EXPECT_THROW((void)decode<wire::GetBattleReportsResponseMessage>(encode(answer)), Error);

    // A thousand empty reports still pass and one more does not, which fixes the limit exactly.
    answer.battleReports.assign(1'000, {});
    EXPECT_EQ(decode<wire::GetBattleReportsResponseMessage>(encode(answer)), answer);
    answer.battleReports.emplace_back();
    EXPECT_THROW((void)decode<wire::GetBattleReportsResponseMessage>(encode(answer)), Error);
}

TEST(Codec, decodesIntoARecordThatHoldsSomething) {
    wire::UserSnapshot user;
    user.commons.edit().gem = 5;
    user.commons.edit().newFeatureEvents.emplace_back();
    user.basics.edit().name = "Roxelana";
    user.achievements.edit().completedAchievements = {1};
    // 42 0 is field 5, commons, with nothing in it. It wipes the gem and the event set above,
    // while basics does not occur in the bytes and stays.
    decode(Bytes{42, 0}, user);
    EXPECT_EQ(user.commons, wire::Optional<wire::UserCommonsSnapshot>(wire::UserCommonsSnapshot{}))
        << "replaced as a whole";
    EXPECT_EQ(*user.basics->name, "Roxelana");

    wire::UserAchievementsSnapshot achievements{.completedAchievements = {1}};
    decode(Bytes{8, 2}, achievements);
    EXPECT_EQ(achievements.completedAchievements, (std::vector<std::int32_t>{1, 2})) << "lists grow";
}

TEST(Codec, writesOneLineForTheLogWithoutTokens) {
    wire::ServerAuthMessage login;
    login.id = -5;
    login.gameToken = "secret";
    login.deviceType = "a\"\n\x01é";
    login.deviceId = "";
    // The é appears as its two UTF-8 bytes in octal, and an empty text appears without quotes.
    EXPECT_EQ(wire::toText(login), R"(id:-5 gameToken:"***" deviceType:"a\"\n\001\303\251" deviceId:)");
    EXPECT_EQ(wire::toText(login, 1), R"(id:-5 gameToken:"***" deviceType:"a"… deviceId:)");

    // The snapshot arrives before the result code, but the text puts field 1 first. Fields 4 to 6
    // are unknown and appear by number; 45 brings four bytes, lowest first, hence 0xab000001.
    const Bytes bytes{18, 2, 42, 0, 8, 0, 32, 7, 45, 1, 0, 0, 0xAB, 50, 1, 'x'};
    EXPECT_EQ(wire::toText(decode<wire::UserStatusResponseMessage>(bytes)),
              R"(resultCode:RESULT_SUCCESS snapshot{commons{}} 4:7 5:0xab000001 6:"x")");
}
