/*
 * Checks the rules for upgrading, building, training and placing against the shipped game content.
 * The tests start from idleCity(), in which a good deal is possible, and spoil single things to
 * see which need is reported first. The rules get the city and the game data as arguments. Apart
 * from checkPlace, they answer with a list of requirements, which firstObstacle and canBegin then
 * condense.
 */
#include "data/CityRules.h"

#include <gtest/gtest.h>

#include <functional>

#include "GameContent.h"
#include "data/BuildingTypeInfo.h"
#include "data/StatIdentity.h"
#include "data/TypeIds.h"

using namespace CityRules;

// A city by the rules of the game, rich and idle. Each case takes something away.
class Rules : public testing::Test {
protected:
    // The fixture is made anew for each test, and the rules are loaded again with it.
    Rules() { rules.init(gameContent()); }

    // A building is written as type, level, id, x and y. The tests lean on the order of this list:
    // buildings[0] is the headquarters, buildings[1] the academy with the id 2, buildings[2] the
    // hall. Each call returns a new city, so a case may change its own freely.
    static City idleCity() {
        return {.buildings = {{BuildingTypeInfo::CITY_CENTER, 4, 1, -2, -2},
                              {BuildingTypeInfo::TROOP_ACADEMY, 2, 2, 6, 0},
                              {BuildingTypeInfo::HALL_OF_HEROES, 2, 3, -9, 0},
                              {BuildingTypeInfo::STOCKPILE, 4, 4, 6, 6},
                              {BuildingTypeInfo::STOCKPILE, 1, 5, 6, 12}},
                .playerLevel = 20,
                .gold = 1e9,
                .ownHeroes = {UnitType::SEEKER}};
    }

    DomainInfo rules;
};

TEST_F(Rules, sayWhatAnUpgradeStillNeeds) {
    // The two answers are not opposites. No obstacle while canBegin is false means that only
    // something is short which gems can make up for, such as gold or a free builder.
    struct Case {
        const char* what;
        std::function<void(City&)> change;
        std::optional<Need> obstacle;
        bool canBegin;
    };
    const Case cases[] = {
        {"all is there", [](City&) {}, {}, true},
        {"somebody works on it", [](City& c) { c.buildings[1].isWorkedOn = true; }, Need::idle, false},
        {"the builder is elsewhere: gems help", [](City& c) { c.buildings[2].isWorkedOn = true; }, {}, false},
        {"no gold: gems help", [](City& c) { c.gold = 0; }, {}, false},
        {"the headquarters is too low", [](City& c) { c.buildings[0].level = 2; }, Need::building, false},
        {"troops learn there", [](City& c) { c.busySchools = {BuildingTypeInfo::TROOP_ACADEMY}; },
         Need::lessonsOver, false},
        {"heroes learn elsewhere",
         [](City& c) { c.busySchools = {BuildingTypeInfo::HALL_OF_HEROES}; },
         {},
         true},
        {"the highest level", [](City& c) { c.buildings[1].level = 10; }, Need::nextLevel, false},
    };
    for (const Case& c : cases) {
        City city = idleCity();
        c.change(city);
        // The 2 is the id of the academy, not its place in the list.
        const Requirements needs = upgradeRequirements(city, 2, rules);
        const auto obstacle = firstObstacle(needs);
        // Only the kind of need is compared here. The type and level that go with it are checked
        // in the tests below.
        EXPECT_EQ(obstacle ? std::optional(obstacle->need) : std::nullopt, c.obstacle) << c.what;
        EXPECT_EQ(CityRules::canBegin(needs), c.canBegin) << c.what;
    }
}

TEST_F(Rules, nameEachBuildingThatTheHeadquartersWaitsFor) {
    City city = idleCity();
    // Level 20 would meet the requirement of the player's level. With 1 it stays open and its line
    // ends without "done".
    city.playerLevel = 1;
    std::vector<std::string> lines;
    for (const Requirement& one : upgradeRequirements(city, 1, rules))
        if (one.need == Need::building || one.need == Need::playerLevel)
            lines.push_back(std::to_string(one.typeId) + ":" + std::to_string(one.level) +
                            (one.isMet ? " done" : ""));
    // Type and level for the headquarters' step from 4 to 5. The stockpiles are done because one
    // of the two has level 4; the other may stay at 1. The 0 in the last line is no headquarters
    // but the empty type of the player's level, which has to be 4.
    EXPECT_EQ(lines, (std::vector<std::string>{"5:4", "3:3", "2:4 done", "0:4"}))
        << "academy, hall, any of the storages, and the player";
}

TEST_F(Rules, openSitesOneAfterTheOther) {
    City city = idleCity();
    const BuildingTypeDIO& workshop = *rules.getBuilding(BuildingTypeInfo::WORKSHOP);
    EXPECT_TRUE(CityRules::canBegin(constructionRequirements(city, workshop, rules)));
    city.buildings[0].level = 1;
    EXPECT_EQ(firstObstacle(constructionRequirements(city, workshop, rules)),
              (Requirement{Need::building, false, BuildingTypeInfo::CITY_CENTER, 2}));
    // A workshop at level 0 already takes up its site. The headquarters is still at level 1, yet
    // the site is now the first obstacle.
    city.buildings.push_back({BuildingTypeInfo::WORKSHOP, 0, 9});
    EXPECT_EQ(firstObstacle(constructionRequirements(city, workshop, rules))->need, Need::site);

    // A copy, so that the record in the rules stays as it is. Without prerequisites per instance
    // maxInstances decides: one workshop stands, so 2 leaves room for another and 1 does not.
    BuildingTypeDIO waitsForNothing = workshop;
    waitsForNothing.buildingPrerequisitesPerInstance.clear();
    waitsForNothing.maxInstances = 2;
    EXPECT_TRUE(CityRules::canBegin(constructionRequirements(city, waitsForNothing, rules)));
    waitsForNothing.maxInstances = 1;
    EXPECT_FALSE(CityRules::canBegin(constructionRequirements(city, waitsForNothing, rules)));
}

TEST_F(Rules, sayWhoMayLearnWhat) {
    struct Case {
        const char* what;
        // Number of the stat, id of its owner and kind of owner.
        StatIdentity stat;
        // The level reached so far. With a school good for 6, a troop at 5 may learn the sixth,
        // and at 6 the building stops it.
        int level;
        // The first of several obstacles. At level 30 the school is too low as well, and for the
        // stat that the spell has not there is no factory either, but nextLevel comes before
        // building.
        std::optional<Need> obstacle;
    };
    // The academy and the hall have level 2, which is good for 6 levels of a stat.
    const Case cases[] = {
        {"a troop's damage", {1, UnitType::RANGER, StatOwnerType::TROOP}, 5, {}},
        {"beyond its school", {1, UnitType::RANGER, StatOwnerType::TROOP}, 6, Need::building},
        {"as far as it goes", {1, UnitType::RANGER, StatOwnerType::TROOP}, 30, Need::nextLevel},
        {"a stat that the spell has not", {1, SpellTypeInfo::HEAL, StatOwnerType::SPELL}, 1, Need::nextLevel},
        {"without a factory", {5, SpellTypeInfo::HEAL, StatOwnerType::SPELL}, 1, Need::building},
        {"the own hero", {1, UnitType::SEEKER, StatOwnerType::HERO}, 1, {}},
        {"somebody else's", {1, UnitType::KETHERAN_DA_DORVALE, StatOwnerType::HERO}, 1, Need::owner},
        {"the own hero's ability",
         {1, HeroAbilityTypeInfo::VARN_GRENADE, StatOwnerType::HERO_ABILITY},
         1,
         {}},
        {"somebody else's ability",
         {9, HeroAbilityTypeInfo::GREEK_FIRE, StatOwnerType::HERO_ABILITY},
         1,
         Need::owner},
    };
    for (const Case& c : cases) {
        const auto obstacle = firstObstacle(trainingRequirements(idleCity(), c.stat, c.level, rules));
        EXPECT_EQ(obstacle ? std::optional(obstacle->need) : std::nullopt, c.obstacle) << c.what;
    }
}

TEST_F(Rules, keepPathsBetweenBuildings) {
    // The towers and traps here carry the id 0, which no building in the city has. The academy
    // comes with its own id 2, so its old place does not block a move by one cell.
    struct Case {
        const char* what;
        Building building;
        // The academy ends at column 9. A tower at 11 leaves column 10 as a path, a tower at 10
        // does not. A trap needs no path and may stand at 10, but not at 9, under the building
        // itself.
        Place place;
    };
    // The academy covers 6 to 9 and 0 to 3.
    const Case cases[] = {
        {"beside a path", {BuildingTypeInfo::TOWER, 0, 0, 11, 0}, Place::free},
        {"wall to wall", {BuildingTypeInfo::TOWER, 0, 0, 10, 0}, Place::occupied},
        {"a trap at the wall", {BuildingTypeInfo::STUN_TRAP, 0, 0, 10, 0}, Place::free},
        {"a trap under the floor", {BuildingTypeInfo::STUN_TRAP, 0, 0, 9, 0}, Place::occupied},
        {"where it stood before", {BuildingTypeInfo::TROOP_ACADEMY, 2, 2, 7, 0}, Place::free},
        {"the last cells", {BuildingTypeInfo::TOWER, 0, 0, 16, -18}, Place::free},
        {"over the edge", {BuildingTypeInfo::TOWER, 0, 0, 17, -18}, Place::outsideTheCity},
        {"at the end of all numbers", {BuildingTypeInfo::TOWER, 0, 0, 2147483647, 0}, Place::outsideTheCity},
    };
    // 2147483647 is the largest int. Adding a width to it would overflow, so the edge has to be
    // checked without such a sum.
    for (const Case& c : cases)
        EXPECT_EQ(checkPlace(idleCity().buildings, c.building, rules), c.place) << c.what;
}
