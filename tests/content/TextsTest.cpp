/*
 * Looks for keys that would show a player no proper text. The first three tests gather keys into a
 * set, from string literals in the sources, from ids in the rules or from the result codes in the
 * wire schema, and expect none to be left without a text. They ask texts(), which lays the game's
 * Language file over the program's own texts once and is then shared. The last test compares it
 * with a second PText that has the program's texts alone.
 */
#include <gmock/gmock.h>

#include <regex>
#include <set>

#include "GameFiles.h"
#include "base/PText.h"
#include "data/SpecificInfo.h"

using namespace game_files;
using testing::IsEmpty;

namespace {

// Gives a fresh object at each call, so that one can take in the game's texts while another keeps
// to the core ones. The language is added before it is made active by its id.
std::unique_ptr<PText> speakingEnglish() {
    auto texts = std::make_unique<PText>();
    texts->installCoreTexts();
    texts->addLanguage(Languages::ENGLISH);
    texts->setActiveLanguageById(Languages::ENGLISH.id);
    return texts;
}

// As after a login: the program's own texts, and those of the game over them.
const PText& texts() {
    static const std::unique_ptr<const PText> texts = [] {
        auto made = speakingEnglish();
        made->install(Languages::ENGLISH, read("Language"));
        return made;
    }();
    return *texts;
}

// Stricter than hasKey alone: a key whose text reads ERROR_TEXT counts as missing, too. The keys
// themselves are returned, so that a failed test prints them.
std::vector<std::string> withoutText(const std::set<std::string>& keys) {
    std::vector<std::string> missing;
    for (const std::string& key : keys)
        if (!texts().hasKey(key) || texts().getText(key) == PText::ERROR_TEXT) missing.push_back(key);
    return missing;
}

// Collects what the first group of the pattern caught, without repeats. The matches are copied
// into strings, so the result may outlive a temporary text, as the callers need.
std::set<std::string> found(const std::string& text, const std::regex& pattern) {
    std::set<std::string> all;
    for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match)
        all.insert((*match)[1]);
    return all;
}

}  // namespace

TEST(Texts, thereIsOneForEveryKeyInTheCode) {
    // The last character may not be a dot: "ui.tooltip.ore" is taken for a key, a mere beginning
    // such as "ui.tooltip." is not.
    const std::regex key("\"((?:ui|domain|core|tutorial)\\.[A-Za-z0-9_.]*[A-Za-z0-9_])\"");
    std::set<std::string> keys;
    for (const auto& file : std::filesystem::recursive_directory_iterator(project / "src"))
        if (file.path().extension() == ".cpp" || file.path().extension() == ".h")
            keys.merge(found(textOf(file.path()), key));
    // Too few keys mean that the search itself went wrong, and an empty set would pass below.
    EXPECT_GT(keys.size(), 30u);
    // The code puts some keys together, "ui.tooltip.ore" and ".header". The first part is a group then.
    std::erase_if(keys, [](const std::string& part) { return texts().hasKey(part); });
    EXPECT_THAT(keys, IsEmpty());
}

TEST(Texts, thereIsOneForEverythingWithAnId) {
    std::set<std::string> keys;
    // With the prefix "domain.troop.", the id 7 and the parts "name" and "desc" this adds
    // domain.troop.7.name and domain.troop.7.desc.
    const auto add = [&](const std::string& prefix, int id, std::initializer_list<const char*> parts) {
        for (const char* part : parts) keys.insert(prefix + std::to_string(id) + "." + part);
    };
    for (const auto* building : rules().getBuildings()) {
        add("domain.building.", building->id, {"name", "desc"});
        // Only the type is used, not the value. Towers, spells and abilities below add to the same
        // group of keys, and the set keeps each key once.
        for (const auto& [type, info] : building->buildingSpecificInfo)
            keys.insert("ui.common.attributes." + std::string(nameOf(type).name));
    }
    for (const auto* tower : rules().getTowerTypes()) {
        add("domain.building.tower.", tower->id, {"name", "desc"});
        add("ui.unlocked.tower.", tower->id, {"title", "desc"});
        for (const auto& [type, info] : tower->specificInfo)
            keys.insert("ui.common.attributes." + std::string(nameOf(type).name));
    }
    for (const auto* troop : rules().getTroops()) {
        add("domain.troop.", troop->id, {"name", "desc"});
        add("ui.unlocked.troop.", troop->id, {"title", "desc"});
    }
    for (const auto* spell : rules().getSpells()) {
        add("domain.spell.", spell->id, {"name", "desc"});
        add("ui.unlocked.spell.", spell->id, {"title", "desc"});
        keys.insert("ui.common.warning.battle.spell." + std::to_string(spell->id));
        for (const auto& [type, info] : spell->specificInfo)
            keys.insert("ui.common.attributes." + std::string(nameOf(type).name));
    }
    for (const auto* ability : rules().getHeroAbilities()) {
        add("domain.abilities.", ability->id, {"name", "desc"});
        // This warning is asked for TARGETED abilities alone, while each spell above needs its
        // own.
        if (ability->usageType == AbilityUsageType::TARGETED)
            keys.insert("ui.common.warning.battle.heroability." + std::to_string(ability->id));
        for (const auto& [type, info] : ability->specificInfo)
            keys.insert("ui.common.attributes." + std::string(nameOf(type).name));
    }
    for (const auto* hero : rules().getHeroVector()) add("domain.hero.", hero->id, {"name", "desc", "alias"});
    // The bound is written out and not read from the rules, so it has to be raised by hand when a
    // tenth stat comes.
    for (int stat = 1; stat <= 9; ++stat) add("domain.stats.", stat, {"name"});
    for (const auto* title : rules().titleVector()) add("domain.title.", title->id, {"name"});
    for (const auto* step : rules().getAchievements()) {
        add("domain.achievement.", step->id, {"desc"});
        // The steps of one family repeat this key, which the set swallows.
        add("domain.achievement.family.", step->groupId, {"desc"});
    }
    // dump() writes the id as it stands in the JSON, so the number 12 gives ui.fakepvp.name.12.
    for (const Json& city : read("NPC-Cities")) keys.insert("ui.fakepvp.name." + city.at("id").dump());
    EXPECT_THAT(withoutText(keys), IsEmpty());
}

// A refusal without a text of its own would only say that something went wrong.
TEST(Texts, everyRefusalOfTheServerSaysWhatToDo) {
    const std::string schema = textOf(project / "src/wire/varn.proto");
    const std::size_t start = schema.find("enum ResultCodes {");
    // With npos as its start, substr would throw. The test stops here with a plain failure
    // instead.
    ASSERT_NE(start, schema.npos);
    std::set<std::string> keys;
    // Cuts the schema from the enum's name to the next closing brace, so that numbers of other
    // messages stay out. The pattern wants a first digit from 1 to 9, which leaves out the code 0:
    // "= 12;" gives ui.error.12.
    for (const std::string& code :
         found(schema.substr(start, schema.find('}', start) - start), std::regex("= ([1-9][0-9]*);")))
        keys.insert("ui.error." + code);
    EXPECT_GT(keys.size(), 50u);
    EXPECT_THAT(withoutText(keys), IsEmpty());
}

// The game's texts replace whole groups of the program's own.
TEST(Texts, repeatThoseOfTheProgramWordForWord) {
    // Never gets the Language file, so it still has the program's own wording.
    const std::unique_ptr<const PText> core = speakingEnglish();
    // A key that the game's file forgets is lost with its replaced group and shows up here as a
    // difference.
    for (const char* key : {"core.window.leavegame.desc",
                            "ui.common.cancel",
                            "ui.common.ok",
                            "ui.hint.1",
                            "ui.native.reload",
                            "ui.native.maintenance.title",
                            "ui.native.maintenance.desc",
                            "ui.native.update.title",
                            "ui.native.update.desc",
                            "ui.native.update.action",
                            "ui.native.update.source",
                            "ui.native.mergesuccess.title",
                            "ui.native.mergesuccess.desc",
                            "ui.native.attention.title",
                            "ui.native.attention.desc",
                            "ui.prompt.disconnected.desc",
                            "ui.prompt.disconnected.header",
                            "ui.prompt.disconnected.reload",
                            "ui.prompt.disconnected.retry",
                            "ui.prompt.nonetwork.desc",
                            "ui.prompt.nonetwork.header",
                            "ui.redirect.url.forum"})
        EXPECT_EQ(texts().getText(key), core->getText(key)) << key;
}
