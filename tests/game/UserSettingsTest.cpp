/*
 * Checks how the settings text of an account is read and written back. The text is JSON with two
 * switches for sound and music, and with marks that are kept as Base64 in "misc". The tests read
 * good, partial and damaged texts, and see that unknown marks survive the round trip.
 */
#include "game/session/UserSettings.h"

#include <gtest/gtest.h>

#include "base/Base64.h"
#include "base/Json.h"

namespace {

std::string marksIn(const std::string& settings) {
    return Json::parse(settings).at("misc");
}
std::string withMarks(const Bytes& marks) {
    return Json{{"sound", true}, {"music", false}, {"misc", toBase64(marks)}}.dump();
}

}  // namespace

TEST(UserSettings, readWhatTheAccountHas) {
    struct Case {
        const char* what;
        std::string text;
        bool sound, music;
    };
    // A text that cannot be parsed gives the defaults, with both switches on, but in a readable
    // one a switch is on only if it is really true; a 1 counts as off.
    const Case cases[] = {
        {"a new account", "", true, true},
        {"what is missing is off", "{}", false, false},
        {"only true is on", R"({"sound": 1, "music": true})", false, true},
        {"no JSON: as if new", "{\"sound\": fal", true, true},
        {"damaged marks cost nothing but themselves", R"({"sound":false,"music":true,"misc":"?"})", false,
         true},
        {"marks of another type", R"({"sound":false,"music":true,"misc":7})", false, true},
    };
    for (const Case& c : cases) {
        const Settings settings = settingsFromText(c.text);
        EXPECT_EQ(settings.soundEnabled, c.sound) << c.what;
        EXPECT_EQ(settings.musicEnabled, c.music) << c.what;
        EXPECT_TRUE(*settings.clientMiscData.newUser) << c.what;
        // All cases write the same marks, so nothing of a damaged or mistyped "misc" finds its way
        // back into the account.
        EXPECT_EQ(marksIn(settingsToText(settings)), "CgAaAA==") << c.what;
    }
}

TEST(UserSettings, keepMarksOfOtherVersions) {
    // No new user, and a field that this client does not know.
    const Settings settings = settingsFromText(withMarks({0x10, 0x00, 0xA0, 0x06, 0x2A}));
    EXPECT_FALSE(*settings.clientMiscData.newUser);
    const Bytes uploaded = fromBase64(marksIn(settingsToText(settings)));
    // The unknown bytes must come out unchanged and behind everything that the client writes
    // itself, so the comparison looks at the end.
    EXPECT_EQ(Bytes(uploaded.end() - 3, uploaded.end()), (Bytes{0xA0, 0x06, 0x2A}));
}
