/*
 * Checks how DomainInfo makes records of the data files, and what it does when they are incomplete
 * or absurd. One test loads the whole game content; those that need particular data take
 * smallGame(), change a few JSON entries and call init. A record is joined by its id from parts
 * such as domain and client. Bad single records are dropped or mended, while damage to what the
 * game cannot do without makes init throw.
 */
#include "data/DomainInfo.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "GameContent.h"
#include "SmallGame.h"
#include "base/Error.h"
#include "data/BuildingTypeInfo.h"
#include "data/SpecificInfo.h"

TEST(DomainInfo, keepsWhatItHadWhenNewFilesAreUnusable) {
    DomainInfo info;
    info.init(smallGame());
    const BuildingTypeDIO* before = info.getBuilding(0);

    GameDataFiles broken = smallGame();
    broken.achievement = Json::array();  // found out at the very end
    EXPECT_THROW(info.init(broken), Error);
    // The address is compared, not the content: a failed init may not even put equal records in
    // place of the old ones.
    EXPECT_EQ(info.getBuilding(0), before);

    info.init(smallGame());
    // The old record still exists, so the new one cannot have got its address by chance. Pointers
    // taken before a reload therefore stay readable, but show the old data.
    EXPECT_NE(info.getBuilding(0), before);
    EXPECT_EQ(before->maxLevel, 5) << "who still holds an old record may read it";
}

TEST(DomainInfo, findsTheSameRecordsOnEveryRoad) {
    DomainInfo info;
    info.init(gameContent());
    // Equal sizes catch a record that is in the map but not in the list, and the loop catches the
    // reverse. Pointers are compared, so a copy with the same id would fail.
    const auto agree = [](const auto& list, const auto& byId, auto find) {
        EXPECT_EQ(list.size(), byId.size());
        for (const auto* record : list)
            EXPECT_TRUE(byId.at(record->id) == record && find(record->id) == record) << record->id;
    };
    agree(info.getTroops(), info.getTroopMap(), [&](int id) { return info.getTroop(id); });
    agree(info.getSpells(), info.getSpellMap(), [&](int id) { return info.getSpell(id); });
    agree(info.getHeroVector(), info.getHeroMap(), [&](int id) { return info.getHero(id); });

    // With an empty list the loop below would pass without checking anything.
    ASSERT_FALSE(info.getBuildingKinds().empty());
    for (const auto* kind : info.getBuildingKinds()) EXPECT_EQ(info.getConstructableKind(kind->id), kind);
    // An unknown kind gives null, not an exception.
    EXPECT_EQ(info.getConstructableKind(99), nullptr);

    // A building adds to the sum only under its own category, UNKNOWN included. One that is
    // missing from its menu makes the sum fall short of all buildings.
    std::size_t offered = 0;
    for (const auto category :
         {BuildMenuCategory::UNKNOWN, BuildMenuCategory::RESOURCE, BuildMenuCategory::DEFENSIVE})
        for (const auto* building : info.getBuildingsByBuildMenuCategory(category))
            offered += building->buildMenuCategory == category;
    EXPECT_EQ(offered, info.getBuildings().size());
}

TEST(Enumerations, knowOnlyTheirOwnNumbers) {
    // The two functions answer a strange number differently: resources have a value UNKNOWN for
    // it, usage types give no value at all.
    EXPECT_EQ(determineResourceType(0), ResourceType::GOLD);
    for (int id : {-1, 1}) EXPECT_EQ(determineResourceType(id), ResourceType::UNKNOWN) << id;
    EXPECT_EQ(determineAbilityUsageTypeById(5), AbilityUsageType::POINTED);
    for (int id : {0, 6}) EXPECT_EQ(determineAbilityUsageTypeById(id), std::nullopt) << id;
}

TEST(DomainInfo, joinsEntriesOfTheSameId) {
    GameDataFiles files = smallGame();
    // Building 3 is missing from this list, and building 0 comes twice, with the orders 2 and 0.
    files.client["buildings"] = {
        {{"id", 5}, {"visualOrder", 1}}, {{"id", 0}, {"visualOrder", 2}}, {{"id", 0}, {"visualOrder", 0}}};
    DomainInfo info;
    files.domain["heroes"] = Json::array();
    info.init(files);
    EXPECT_EQ(info.getBuilding(3), nullptr) << "nothing is known of its strength";
    EXPECT_EQ(info.getBuilding(0)->visualOrder, 2) << "of two the first counts";
    // Order 1 stands before 2. Had the second entry of building 0 won, its order 0 would put it in
    // front.
    EXPECT_EQ(info.getBuildings().front()->id, 5) << "in the order in which they are shown";
    // A building without pictures is kept all the same.
    EXPECT_FALSE(info.getBuilding(0)->buildingVisualTypeDIO);
}

TEST(DomainInfo, choosesHowAWindowShowsAValue) {
    // The first value belongs to level 0 and does not count for steadiness: 5, 10, 10, 10 stays at
    // 10 from level 1 on and gets a label, 5, 10, 20 does not. A list of one has no level 1 that
    // could be steady, so it is shown as PROGRESS.
    struct Case {
        const char* what;
        Json value;
        SpecificInfoViewType view;
    };
    const Case cases[] = {
        {"steady from level 1 on", {5, 10, 10, 10}, SpecificInfoViewType::SHORT_LABEL},
        {"grows", {5, 10, 20}, SpecificInfoViewType::PROGRESS},
        {"a list of one", {7}, SpecificInfoViewType::PROGRESS},
        {"an empty list is a value, too", Json::array(), SpecificInfoViewType::PROGRESS},
    };
    for (const Case& c : cases) {
        GameDataFiles files = smallGame();
        files.client["buildings"][0]["rangePerLevel"] = c.value;
        DomainInfo info;
        info.init(files);
        const SpecificInfo* range =
            info.getBuilding(0)->buildingSpecificInfo.find(BuildingSpecificInfoType::RANGE_PER_LEVEL);
        // find gives null for an absent value, and ASSERT stops before it is read. An empty list
        // must not count as absent.
        ASSERT_TRUE(range) << c.what;
        EXPECT_EQ(range->viewType, c.view) << c.what;
    }
}

TEST(DomainInfo, towersHitFlyersAsSoonAsTheyMentionIt) {
    GameDataFiles files = smallGame();
    files.domain["towerClasses"] = {{{"id", 1}}, {{"id", 2}}};
    // Tower 1 says false, tower 2 says nothing. What counts is that the key is there, not its
    // value, so tower 1 has the attribute.
    files.client["towerClasses"] = {{{"id", 1}, {"attacksFlying", false}}, {{"id", 2}}};
    DomainInfo info;
    info.init(files);
    EXPECT_TRUE(info.getTowerType(1)->specificInfo.has(BuildingSpecificInfoType::ATTACKS_FLYING));
    EXPECT_FALSE(info.getTowerType(2)->specificInfo.has(BuildingSpecificInfoType::ATTACKS_FLYING));
}

// Old data files have typing errors in them. The game goes on with the headquarters.
TEST(DomainInfo, anUnknownPrerequisiteIsTheHeadquarters) {
    GameDataFiles files = smallGame();
    // Index 0 asks for nothing, index 1 for a name that no building bears. The name becomes the id
    // 0, and the level 2 is kept.
    files.domain["buildings"][1]["buildingPrerequisitesPerLevel"] = {
        Json::array(), {{{"building", "Castle"}, {"level", 2}}}};
    DomainInfo info;
    info.init(files);
    EXPECT_EQ(info.getBuilding(3)->buildingPrerequisitesPerLevel[1], (Prerequisites{{0, 2}}));
}

TEST(DomainInfo, givesStarsForDamage) {
    GameDataFiles files = smallGame();
    for (const double threshold : {0.0, 0.5, 0.75, 1.0}) {
        Json& all = files.domain["starRewardCalculationDamageThresholds"];
        // The size is taken before the entry goes in, which numbers the four thresholds 0, 1, 2
        // and 3.
        all.push_back({{"starAmount", all.size()}, {"damageThreshold", threshold}});
    }
    DomainInfo info;
    info.init(files);
    // The highest threshold reached counts, and meeting it exactly is enough: 0.5 gives 1 star,
    // while 0.99 is past 0.75 but short of 1 and gives 2.
    EXPECT_EQ(info.getStarReward(0.499), 0);
    EXPECT_EQ(info.getStarReward(0.5), 1);
    EXPECT_EQ(info.getStarReward(0.99), 2);
    EXPECT_EQ(info.getStarReward(1), 3);

    // What is left begins with 1 star, so damage below 0.5 would have no entry.
    files.domain["starRewardCalculationDamageThresholds"].erase(0);
    EXPECT_THROW(info.init(files), Error) << "star amounts must begin with 0";
}

TEST(DomainInfo, limitsOfThePlayersNameStayUntilAFileChangesThem) {
    DomainInfo info;
    GameDataFiles files = smallGame();
    // Only the minimum is given. The maximum of 12 expected below does not come from this entry.
    files.visual["player_name"] = {{"min", 4}};
    info.init(files);
    EXPECT_EQ(info.playerNameMinCharacters(), 4);
    EXPECT_EQ(info.playerNameMaxCharacters(), 12);
    // These files do not set the minimum. Unlike the records, which are built anew, the 4 of the
    // load before stays.
    info.init(smallGame());
    EXPECT_EQ(info.playerNameMinCharacters(), 4);
}

TEST(DomainInfo, heroAbilitiesStandInTheOrderInWhichTheyOpen) {
    GameDataFiles files = smallGame();
    // The levels stand as 5, 1, 3 in the files, so only sorting by level gives 302, 303, 301.
    for (const auto& [id, name, level] : {std::tuple{301, "A", 5}, {302, "B", 1}, {303, "C", 3}}) {
        // The two halves of an ability are joined by the id, while the hero refers to it by the
        // name in the client half.
        files.domain["abilities"].push_back({{"id", id}, {"upgradableStatNames", Json::array()}});
        files.client["heroAbilities"].push_back(
            {{"id", id}, {"name", name}, {"level", level}, {"usageType", "Passive"}});
    }
    files.domain["heroes"] = {{{"id", 1}, {"name", "Seeker"}}};
    // D is the name that no ability bears. The lists per level hold one value each, so the highest
    // level of 10 cannot come from their length.
    files.client["heroes"] = {{{"id", 1},
                               {"abilities", {"A", "B", "C", "D"}},
                               {"damagePerLevelv2", {1}},
                               {"lifePerLevelv2", {1}},
                               {"startingEnergyPerLevelv2", {1}},
                               {"energyRegenPerLevelv2", {1}}}};
    DomainInfo info;
    info.init(files);
    std::vector<int> ids;
    for (const HeroAbilityTypeDIO* ability : info.getHero(1)->abilities) ids.push_back(ability->id);
    EXPECT_EQ(ids, (std::vector{302, 303, 301})) << "an unknown one is left out";
    EXPECT_EQ(info.getHero(1)->maxLevel, 10) << "that of the hall of heroes";
}

TEST(DomainInfo, countsTheStepsOfEachFamilyOfAchievements) {
    GameDataFiles files = smallGame();
    files.client["achievementFamilyNames"] = {{{"id", 4}, {"name", "X"}, {"order", 2}},
                                              {{"id", 7}, {"name", "Y"}, {"order", 1}}};
    // The step of Y stands between those of X, so steps have to be counted within their family and
    // not by position. Counting from 0, 13 is the third of X and gets the star level 2.
    for (const auto& [id, family] : {std::pair{11, "X"}, {21, "Y"}, {12, "X"}, {13, "X"}})
        files.achievement["achievementDefinitions"].push_back({{"id", id}, {"family", family}});
    DomainInfo info;
    info.init(files);
    EXPECT_EQ(info.getAchievement(13)->starLevel, 2);
    // The family is given by its name X and kept as its id 4.
    EXPECT_EQ(info.getAchievement(13)->groupId, 4);
    EXPECT_TRUE(info.getAchievement(13)->isLast);
    EXPECT_FALSE(info.getAchievement(12)->isLast);
    EXPECT_EQ(info.getAchievement(21)->starLevel, 0);
    EXPECT_TRUE(info.getAchievement(21)->isLast);
}

TEST(DomainInfo, leavesOutWhatHasAbsurdNumbers) {
    struct Case {
        const char* what;
        std::function<void(GameDataFiles&)> change;
        bool isLeftOut;
    };
    constexpr int most = std::numeric_limits<int>::max();
    // The return type Json& is needed: without it the lambda would return a copy, and the cases
    // would leave the files as they were.
    const auto academy = [](GameDataFiles& files) -> Json& { return files.domain["buildings"][2]; };
    const Case cases[] = {
        {"as it should be", [](GameDataFiles&) {}, false},
        {"larger than the city", [&](GameDataFiles& f) { academy(f)["baseSize"] = most; }, true},
        {"smaller than nothing", [&](GameDataFiles& f) { academy(f)["baseSize"] = -1; }, true},
        {"more levels than memory", [&](GameDataFiles& f) { academy(f)["maxLevel"] = most; }, true},
        {"a price that no counter can show",
         [&](GameDataFiles& f) {
             // 1e300 is a valid double but far beyond an int. Converting it without a look at the
             // range would be undefined behaviour.
             academy(f)["resourceCosts"][0]["amounts"] = {0, 1e300};
         },
         true},
        {"an animation without end: only that layer goes",
         [&](GameDataFiles& f) {
             f.visual["buildings"] = {
                 {{"id", 5}, {"assets", {{{"level", {1}}, {"animation", {{"last_index", most}}}}}}}};
         },
         false},
    };
    for (const Case& c : cases) {
        GameDataFiles files = smallGame();
        c.change(files);
        DomainInfo info;
        info.init(files);
        EXPECT_EQ(info.getBuilding(BuildingTypeInfo::TROOP_ACADEMY) == nullptr, c.isLeftOut) << c.what;
        // A bad record takes no other with it: the headquarters is there in each case.
        EXPECT_TRUE(info.getBuilding(BuildingTypeInfo::CITY_CENTER)) << c.what;
    }

    GameDataFiles files = smallGame();
    // The same holds for achievements. The reward of the first is absurd and drops it, the second
    // has no rewards at all and stays.
    files.achievement["achievementDefinitions"] = {
        {{"id", 1}, {"rewards", {{{"rewardType", "HardCurrency"}, {"amount", 1e300}}}}}, {{"id", 2}}};
    DomainInfo info;
    info.init(files);
    EXPECT_FALSE(info.getAchievement(1));
    EXPECT_TRUE(info.getAchievement(2));

    // The files still hold the bad achievement, but that did not throw above, so the Error comes
    // from the headquarters. The academy with the same size was merely left out.
    files.domain["buildings"][0]["baseSize"] = most;
    EXPECT_THROW(DomainInfo().init(files), Error) << "nobody can play without a headquarters";
}
