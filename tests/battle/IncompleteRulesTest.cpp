/*
 * Takes entries out of the game data and checks that the battle of Play still runs with either
 * hero. Each case reads the damaged data into fresh rules, so none affects another through them.
 */
#include "Play.h"
#include "data/GameDataFiles.h"

// The rules come from a server, which may leave out whatever it likes. Then somebody is not there, but the
// battle goes on.
TEST(IncompleteRules, leaveABattle) {
    const GameDataFiles whole = gameContent();
    const auto fight = [&](const std::string& what, const GameDataFiles& files) {
        SCOPED_TRACE(what);
        DomainInfo rules;
        rules.init(files);
        for (const int hero : {UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE}) {
            Play play(hero, rules);
            constexpr int unknownClass = 0;
            // A tower whose class the rules do not know, in every case, even when nothing else is
            // missing.
            play.setting.buildTower(unknownClass, -10, 8);
            Battle battle(play.setting);
            // Without pictures the hero himself is refused. Otherwise at least one frame must have
            // been played.
            if (rules.getHero(hero)->unitVisualTypeDIO)
                EXPECT_FALSE(play.fight(battle).empty());
            else
                EXPECT_FALSE(battle.deploy(hero, {12, 9})) << "nobody would see him";
        }
    };
    for (const char* list : {"troops", "spells", "abilities", "towerClasses"})
        for (std::size_t i = 0; i < whole.domain[list].size(); ++i) {
            // Copied anew each time, so exactly one entry is missing.
            GameDataFiles less = whole;
            less.domain[list].erase(i);
            fight("no " + std::string(list) + " " + std::to_string(i), less);
        }
    // Not copied again below: each case keeps the gaps of those before it, so the last one lacks
    // the most.
    GameDataFiles blind = whole;
    for (const char* list : {"troops", "heroes", "towers", "buildings"}) {
        blind.visual[list].erase(1);
        fight("no pictures in " + std::string(list), blind);
    }
    for (Json& tower : blind.visual["towers"]) tower["base"]["assets"] = Json::array();
    fight("towers without walls", blind);
    for (Json& tower : blind.visual["towers"]) tower["frames"] = 0;
    fight("towers without a front", blind);
    for (Json& tower : blind.visual["towers"]) tower["head"] = Json::array();
    fight("towers with nothing on them", blind);
}
