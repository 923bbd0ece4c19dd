/*
 * Checks the lookup of texts by dotted key, the filling of numbered placeholders, the merging of
 * installed files and the choice of language. The fixture gives each test its own PText with the
 * core texts and English active; tests install further Json over these and read the result back
 * through getText().
 */
#include "base/PText.h"

#include <gtest/gtest.h>

#include "base/Error.h"
#include "base/i18n.h"

namespace {

class PTextTest : public testing::Test {
protected:
    // A language has to be added before it can be made active, otherwise setActiveLanguageById()
    // throws.
    PTextTest() {
        texts.installCoreTexts();
        texts.addLanguage(Languages::ENGLISH);
        texts.setActiveLanguageById("en");
    }
    void install(const char* json) { texts.install(Languages::ENGLISH, Json::parse(json)); }

    PText texts;
};

}  // namespace

TEST_F(PTextTest, findsTextsByDottedKey) {
    EXPECT_EQ(texts.getText("ui.common.ok"), "Okay");
    EXPECT_TRUE(texts.hasKey("core.window.leavegame.desc"));
    // A key must end exactly at a text. One that goes on below a text, stops at a group or has an
    // empty part finds nothing, and no case throws.
    for (const char* missing :
         {"ui.common.nothing", "ui.common.ok.more", "nothing", "", "ui..ok", "ui.common"})
        EXPECT_EQ(texts.getText(missing), "[notext]") << missing;
    EXPECT_EQ(PText().getText("ui.common.ok"), "[notext]");
}

TEST_F(PTextTest, putsValuesInPlaceOfTheirNumbers) {
    // What follows the slash is a note for translators and does not count. Values go in one number
    // after another: a {1} that came in with value 0 is still replaced by value 1, but a {0} in
    // value 0 stays. Placeholders without a value or a closing brace remain as they are.
    install(R"({"t": {"a": "{0/level} of {0}, {1}", "b": "{10} {0", "number": 7, "real": 0.5}})");
    EXPECT_EQ(texts.getText("t.a", {"3"}), "3 of 3, {1}");
    EXPECT_EQ(texts.getText("t.a", {"{1}", "x"}), "x of x, x");
    EXPECT_EQ(texts.getText("t.a", {"{0}"}), "{0} of {0}, {1}");
    EXPECT_EQ(texts.getText("t.b", {"1", "2"}), "{10} {0");
    EXPECT_EQ(texts.getText("t.number"), "7");
    EXPECT_EQ(texts.getText("t.real"), "0.5");
}

TEST_F(PTextTest, replacesGroupsOfTheSecondLevelWhole) {
    // Merging goes down to ui.common, which is replaced as a whole: cancel is gone because the new
    // group lacks it. The neighbouring group ui.native is untouched.
    install(R"({"ui": {"common": {"ok": "Fine"}}, "domain": {"title": "Baron"}})");
    EXPECT_EQ(texts.getText("ui.common.ok"), "Fine");
    EXPECT_EQ(texts.getText("ui.common.cancel"), "[notext]");
    EXPECT_EQ(texts.getText("ui.native.reload"), "Reload");
    EXPECT_EQ(texts.getText("domain.title"), "Baron");
}

TEST_F(PTextTest, survivesFilesOfAnotherShape) {
    // Neither a list at the top nor plain text in place of a group may displace what is there, and
    // later files of the right shape still install.
    install(R"(["no", "object"])");
    install(R"({"ui": "flat", "core": null})");
    EXPECT_EQ(texts.getText("ui.common.ok"), "Okay");
    install(R"({"ui": {"common": {"ok": "Back"}}})");
    EXPECT_EQ(texts.getText("ui.common.ok"), "Back");
}

TEST_F(PTextTest, knowsOnlyAddedLanguages) {
    EXPECT_TRUE(texts.hasLanguageId("en"));
    EXPECT_FALSE(texts.hasLanguageId("de"));
    EXPECT_THROW(texts.setActiveLanguageById("de"), Error);
    EXPECT_EQ(localeUpperCase("inn"), "INN") << "in English, as long as there is no other language";
}
