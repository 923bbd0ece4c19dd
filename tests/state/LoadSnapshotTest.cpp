/*
 * Checks the way from the server's snapshot to the city and the user that the game works with. The
 * constructions are loaded first, as army, jobs and user read building levels from them; the jobs
 * come after the army, whose levels tell how long an upgrade takes. The fixture holds one city,
 * and loading again replaces what was there, which several tests use to run many cases. Numbers
 * that are expected here come from the tables in SmallCity, where a level is the index.
 */
#include "state/LoadSnapshot.h"

#include <gmock/gmock.h>

#include <limits>

#include "SmallCity.h"
#include "data/TypeIds.h"
#include "state/CityInfo.h"
#include "state/UserInfo.h"
#include "wire/Codec.h"
#include "wire/RankingMessages.h"
#include "wire/TrainingMessages.h"
#include "wire/UserSnapshot.h"

using testing::ElementsAre;

class LoadSnapshot : public testing::Test, protected SmallCity {
protected:
    // Headquarters 2, mine, tower, two warehouses, hall of heroes 3, academy 2, trap.
    static wire::UserConstructionsSnapshot town() {
        // The lists are filled in the order in which the loader puts them into the city, so the
        // ids run from 1 to 8 there as well.
        wire::UserConstructionsSnapshot town;
        town.mainBuilding = building(1, 0, 2);
        town.resourceProducers = {building<wire::ResourceProducerSnapshot>(2, 1, 1)};
        town.resourceProducers[0].stock = 12.5;
        town.towers = {building<wire::TowerSnapshot>(3, 7, 2)};
        town.towers[0].towerType = 1;
        town.resourceStorages = {building(4, 2, 1), building(5, 2, 2)};
        town.utilityBuildings = {building(6, 3, 3), building(7, 5, 2)};
        town.traps = {building<wire::TrapSnapshot>(8, 11, 1)};
        return town;
    }
    // Names hero 1 as owned and active, and gives him no level for stat 2. Spell 201 has an entry
    // without levels, while troop 101 has no entry, which means that the player lacks it.
    static wire::UserMilitarySnapshot army() {
        wire::UserMilitarySnapshot army;
        army.ownedHeroes = {1};
        army.activeHeroId = 1;
        army.slotsOfActiveHero.edit().slots.resize(3);
        army.heroStats = {stats(1, {{1, 2}, {3, 4}})};
        army.troopStats = {stats(102, {{1, 1}})};
        army.spellStats = {stats(201, {})};
        return army;
    }
    // A default TutorialProgress counts as finished: with it the hero keeps level 3 from his hall
    // instead of a lent one.
    void loadTown(const TutorialProgress& tutorial = {}) {
        loadCityConstructions(city.basic, town(), domain);
        loadArmy(city, army(), domain, tutorial);
    }

    CityInfo city;
};

TEST_F(LoadSnapshot, buildsTheCityInItsFixedOrder) {
    wire::UserConstructionsSnapshot snapshot = town();
    snapshot.utilityBuildings.push_back(building(9, 99, 1));  // a type that the rules don't know
    snapshot.traps.emplace_back();                            // stands nowhere
    loadCityConstructions(city.basic, snapshot, domain);

    std::vector<int> ids;
    for (const auto& building : city.basic.buildings) ids.push_back(building->instanceId);
    EXPECT_THAT(ids, ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    // The headquarters at level 2 hold 2000, the warehouses at levels 1 and 2 hold 500 and 700.
    EXPECT_EQ(city.basic.totalGoldCapacity, 2000 + 500 + 700);

    const auto mine = city.basic.getBuildingInfoByInstanceId(2);
    EXPECT_EQ(mine->unharvestedResource, 12.5);
    EXPECT_EQ(mine->position, (Point{2, -2}));
    // The life table is {1, 100, 200} and the mine has level 1. The interval below is taken in the
    // same way from {1000, 2000, 3000}.
    EXPECT_EQ(mine->healthPoint, 100);
    EXPECT_EQ(mine->overlayStateInfo.updateIntervalMillis, 2000);
    // Compares pointers: the building refers to the very class in the rules and has no copy, so
    // the rules must outlive the city.
    EXPECT_EQ(city.basic.getBuildingInfoByTypeId(BuildingTypeInfo::TOWER)->towerType, domain.getTowerType(1));
    EXPECT_EQ(city.basic.getBuildingLevelByTypeId(BuildingTypeInfo::SPELL_FACTORY), 0) << "there is none";
}

TEST_F(LoadSnapshot, leavesOutBuildingsThatCannotBe) {
    struct Case {
        const char* what;
        int level, x, y;
        bool isThere;
    };
    // The least int cannot be negated and the greatest cannot grow by one, so a check of the range
    // has to compare before it calculates.
    constexpr int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    // The limit for the level is the maxLevel of the trap, 5. Its life table ends at level 2 and
    // must not shut out level 5. On the island 18 and -18 are still good, 19 is not.
    const Case cases[] = {
        {"the highest level, at the edge", 5, 18, -18, true},
        {"one more", 6, 0, 0, false},
        {"the highest number", most, 0, 0, false},
        {"below the ground", -1, 0, 0, false},
        {"beside the island", 1, 19, 0, false},
        {"at the end of the world", 1, most, most, false},
        {"at the other end", 1, 0, least, false},
    };
    for (const Case& c : cases) {
        wire::UserConstructionsSnapshot snapshot = town();
        snapshot.traps[0].level = c.level;
        snapshot.traps[0].position = wire::ParcelPosition{c.x, c.y, {}};
        loadCityConstructions(city.basic, snapshot, domain);
        // The other seven buildings stay, so a bad record costs just itself and not the city.
        EXPECT_EQ(city.basic.buildings.size(), c.isThere ? 8u : 7u) << c.what;
    }
}

// A city of thousands of towers would never come to the screen.
TEST_F(LoadSnapshot, endsWhereTheServerDoesNot) {
    wire::UserConstructionsSnapshot snapshot = town();
    // The loader has to stop by itself, however long the list is. The check gives an upper bound,
    // so the exact limit may change without touching it.
    snapshot.towers.resize(5'000, snapshot.towers[0]);
    loadCityConstructions(city.basic, snapshot, domain);
    EXPECT_LE(city.basic.buildings.size(), 1000u);

    // Brings back a town with a hall, without which there would be no active hero whose slots
    // could be counted.
    loadTown();
    wire::UserMilitarySnapshot fighters = army();
    fighters.slotsOfActiveHero.edit().slots.resize(1'000);
    loadArmy(city, fighters, domain, {});
    EXPECT_LE(city.home.activeHero->slotsOfHero.size(), 10u);
}

TEST_F(LoadSnapshot, leavesATowerOfAnUnknownClassWithoutOne) {
    wire::UserConstructionsSnapshot snapshot = town();
    // The rules have class 1 alone. The tower must still stand, or its lookup by id would give
    // null here.
    snapshot.towers[0].towerType = 5;
    loadCityConstructions(city.basic, snapshot, domain);
    EXPECT_EQ(city.basic.getBuildingInfoByInstanceId(3)->towerType, nullptr);
}

TEST_F(LoadSnapshot, countsHowManyMayBeBuilt) {
    struct Case {
        const char* what;
        int headquarters, mines, allowed;
    };
    // The four mines need headquarters 1, 2, 5 and 1.
    const Case cases[] = {
        {"nothing fulfilled", 0, 0, 0},
        {"the first that is not fulfilled ends the count", 2, 0, 2},
        {"what stands counts, whatever it needs", 1, 3, 4},
        {"all", 5, 1, 4},
    };
    // With headquarters 2 the first two mines are allowed and the third, which needs 5, ends the
    // count, though the fourth needs just 1. With headquarters 1 and three mines standing, the
    // count begins at 3 and the fourth is fulfilled, which makes 4.
    for (const Case& c : cases) {
        wire::UserConstructionsSnapshot snapshot;
        snapshot.mainBuilding = building(1, 0, c.headquarters);
        // The ids begin at 2, since 1 is the headquarters.
        for (int i = 0; i < c.mines; ++i)
            snapshot.resourceProducers.push_back(building<wire::ResourceProducerSnapshot>(2 + i, 1, 1));
        loadCityConstructions(city.basic, snapshot, domain);
        // The three numbers are the type, how many stand and how many may stand.
        EXPECT_EQ(city.basic.buildingTypes.at(1), (BuildingTypeInfo{1, c.mines, c.allowed})) << c.what;
    }
    EXPECT_FALSE(city.basic.buildingTypes.contains(2)) << "a type that is never offered has no count";
}

TEST_F(LoadSnapshot, givesTheArmyTheLevelsOfItsBuildings) {
    loadTown();
    ASSERT_EQ(city.home.troops.size(), 1u) << "troop 101 has no stats: the player lacks it";
    // Troops take the level of the academy, 2. The town has no spell factory, so spell 201 would
    // have level 0 and is lifted to its minLevel, 1.
    EXPECT_EQ(city.home.getTroopInfoByTypeId(102)->level, 2);
    EXPECT_EQ(city.home.getSpellInfoByTypeId(201)->level, 1) << "the least that the spell can have";

    // Hero 6 is not among the owned ones, but he is listed too, as locked.
    ASSERT_EQ(city.home.heroes.size(), 2u);
    const auto hero = city.home.getHeroInfoByTypeId(1);
    EXPECT_EQ(city.home.activeHero, hero) << "the very one from the list";
    EXPECT_EQ(hero->level, 3);
    EXPECT_EQ(hero->slotsOfHero.size(), 3u);
    EXPECT_FALSE(city.home.getHeroInfoByTypeId(6)->unlocked);
}

TEST_F(LoadSnapshot, lendsHeroesStrengthUntilTheTutorialIsDone) {
    struct Case {
        const char* what;
        TutorialProgress tutorial;
        int heroLevel, damage, life, startingEnergy;
    };
    // The snapshot names damage 2 and starting energy 4, but not life. Stats end at 10.
    const Case cases[] = {
        {"before the first battle", {false, false}, 10, 10, 0, 3},
        {"after it", {false, true}, 10, 10, 0, 4},
        {"when all is done", {true, true}, 3, 2, 0, 4},
    };
    for (const Case& c : cases) {
        loadTown(c.tutorial);
        const HeroInfo& hero = *city.home.activeHero;
        EXPECT_EQ(hero.level, c.heroLevel) << c.what;
        // A stat that the snapshot leaves out is still listed, with level 0.
        EXPECT_THAT(hero.statLevels.all(),
                    ElementsAre(std::pair(1, c.damage), std::pair(2, c.life), std::pair(3, c.startingEnergy)))
            << c.what;
    }
}

TEST_F(LoadSnapshot, hasNoHeroesWithoutAHall) {
    // Loads heroes first, so that the second load has something to clear away. The army names hero
    // 1 both times; it is the missing hall that removes him.
    loadTown();
    wire::UserConstructionsSnapshot snapshot = town();
    snapshot.utilityBuildings.clear();
    loadCityConstructions(city.basic, snapshot, domain);
    loadArmy(city, army(), domain, {});
    EXPECT_TRUE(city.home.heroes.empty());
    EXPECT_EQ(city.home.activeHero, nullptr) << "the one from before is gone as well";
}

TEST_F(LoadSnapshot, looksUpHowLongEachJobTakes) {
    loadTown();
    wire::UserJobsSnapshot snapshot;
    // Returns a reference into the list. Another add to the same list may move its elements, so a
    // job must be filled in before the next one is added.
    const auto add = [](auto& list) -> auto& {
        auto& job = list.emplace_back();
        job.remainingDuration = 4000;
        return job;
    };
    auto& construction = add(snapshot.constructionJobs);
    construction.instanceId = 1;
    construction.targetLevel = 2;
    add(snapshot.constructionJobs).instanceId = 77;  // no such building
    add(snapshot.changeTowerClassJobs).instanceId = 3;
    add(snapshot.troopTrainingJobs).troopId = 102;
    add(snapshot.spellUpgradeJobs).spellId = 201;
    auto& stat = add(snapshot.statUpgradeJobs);
    stat.unitId = 1;
    stat.statId = 1;
    stat.statType = wire::StatType::HERO_STAT;
    loadJobs(city, snapshot, domain);

    const HomeCityInfo& home = city.home;
    // The job for building 77 is dropped, so one is left of two.
    ASSERT_EQ(home.buildingUpgradeJobs.size(), 1u);
    // The rules count in seconds and the jobs in milliseconds. The headquarters' table is {0, 0,
    // 30}, read at the target level 2.
    EXPECT_EQ(home.buildingUpgradeJobs.at(0).time.originalDuration, 30'000);
    EXPECT_EQ(home.towerChangeJobs.at(0).time.originalDuration, 60'000) << "by the tower's level, 2";
    // Troop jobs and spell jobs share this list, the troops first. The snapshot names no target
    // level for them: it is the present level plus one, so for the troop entry 3 of {0, 0, 0, 20,
    // 30}.
    EXPECT_EQ(home.unitUpgradeJobs.at(0).time.originalDuration, 20'000) << "from level 2 to 3";
    EXPECT_EQ(home.unitUpgradeJobs.at(1).time.originalDuration, 25'000) << "from level 1 to 2";
    EXPECT_EQ(home.statUpgradeJobs.at(0).time.originalDuration, 15'000) << "from level 2 to 3";
    EXPECT_EQ(city.basic.getBuildingInfoByInstanceId(1)->overlayStateInfo.state,
              BuildingOverlayStateType::UPGRADE_BUILDING);
    EXPECT_EQ(city.basic.getBuildingInfoByInstanceId(3)->overlayStateInfo.state,
              BuildingOverlayStateType::TOWER_HEAD_CHANGE);

    clock.advance(5000);
    // 4000 less 5000: the time left is not held at 0, and the job stays in the list.
    EXPECT_EQ(home.unitUpgradeJobs.at(0).time.remaining(), -1000) << "it waits for the server to end it";
}

// The whole way: from the bytes that the server sends to every question that the game asks.
TEST_F(LoadSnapshot, aUserStatusAnswersEveryQuestion) {
    wire::UserStatusResponseMessage sent;
    wire::UserSnapshot& snapshot = sent.snapshot.edit();
    snapshot.constructions = town();
    snapshot.military = army();
    snapshot.military.edit().remainingDurationToRest = 9000;
    snapshot.military.edit().abilityStats = {stats(301, {{1, 6}})};
    wire::ConstructionJobSnapshot& construction = snapshot.jobs.edit().constructionJobs.emplace_back();
    construction.id = "c1";
    construction.instanceId = 3;
    construction.targetLevel = 3;
    construction.remainingDuration = 61'000;
    wire::TypeAmountTuple& gold = snapshot.resources.edit().resources.emplace_back();
    gold.id = 3;  // the place in the list counts, not the id
    gold.amount = 1234;
    snapshot.basics.edit().userId = 1;
    snapshot.basics.edit().registrationTime = 1'700'000'000'000;
    snapshot.commons.edit().gem = 45;
    wire::UserScoresSnapshot& scores = snapshot.scores.edit();
    scores.fame = 5'000'000'000;  // more than 32 bits
    scores.star = 6;
    scores.titleId = 7;
    scores.level = 8;
    scores.currentXP = 90;
    scores.requiredXpAmountBetweenLevels = 100;
    scores.cumulativeXP = 1100;
    snapshot.items.edit().battleProtectionRemainingDuration = 12'000;

    // Sends the message through the codec and back, so that a field lost on the way shows up
    // below. The snapshot is taken by value and outlives the decoded message.
    const auto received = wire::decode<wire::UserStatusResponseMessage>(wire::encode(sent)).snapshot;
    UserInfo user;
    loadCityConstructions(city.basic, *received->constructions, domain);
    loadArmy(city, *received->military, domain, {});
    loadJobs(city, *received->jobs, domain);
    // Has to come after the constructions, since capacity and headquarters level are read from
    // city.basic.
    loadUser(user, *received, city.basic);

    EXPECT_EQ(user.getPrimaryResourceAmount(), 1234);
    EXPECT_EQ(user.totalResourceCapacity, 3200);
    EXPECT_EQ(user.gemAmount, 45);
    EXPECT_EQ(user.fame, 5'000'000'000);
    EXPECT_EQ(user.starAmount, 6);
    EXPECT_EQ(user.titleId, 7);
    EXPECT_EQ(user.level, 8);
    EXPECT_EQ(user.experiencePoints, 90);
    EXPECT_EQ(user.totalXPForLevel, 100);
    EXPECT_EQ(user.cumulativeExperiencePoints, 1100);
    EXPECT_EQ(user.hqLevel, 2);
    EXPECT_EQ(user.remainingDurationToRest, 9000);
    EXPECT_EQ(user.remainingBattleProtectionDuration, 12'000);
    // The server sends how long the protection lasts, so the moment of loading is kept as its
    // start.
    EXPECT_EQ(user.battleProtectionStartTime, clock.wallTime());
    EXPECT_EQ(user.registrationTime, 1'700'000'000'000);

    snapshot.resources.edit().resources.clear();
    // Reads the snapshot that was just changed, not the decoded one. An empty list must leave the
    // amount as it was.
    loadUser(user, snapshot, city.basic);
    EXPECT_EQ(user.getPrimaryResourceAmount(), 1234) << "nothing was said of gold";

    EXPECT_EQ(city.basic.getBuildingInfoByTypeId(BuildingTypeInfo::STOCKPILE)->instanceId, 4) << "the first";
    EXPECT_EQ(city.basic.getBuildingInfoByInstanceId(5)->level, 2);
    EXPECT_EQ(city.basic.getBuildingInfoByInstanceId(99), nullptr);
    EXPECT_EQ(city.basic.getBuildingLevelByTypeId(BuildingTypeInfo::HALL_OF_HEROES), 3);
    // One mine stands and two are allowed, since the third needs headquarters 5.
    EXPECT_EQ(city.basic.buildingTypes.at(1), (BuildingTypeInfo{1, 1, 2}));
    EXPECT_TRUE(city.basic.getBuildingInfoByInstanceId(8)->isTrap());

    HomeCityInfo& home = city.home;
    EXPECT_EQ(home.getTroopInfoByTypeId(102)->level, 2);
    EXPECT_EQ(home.getTroopInfoByTypeId(101), nullptr);
    EXPECT_EQ(home.getSpellInfoByTypeId(201)->level, 1);
    EXPECT_EQ(home.getHeroInfoByTypeId(1), home.activeHero);
    EXPECT_EQ(home.getHeroAbilityInfoByTypeId(301)->statLevels[1], 6);
    // A key is made of stat, unit and owner, so this asks for stat 3 of hero 1.
    EXPECT_EQ((*home.statLevelsOf({3, 1, StatOwnerType::HERO}))[3], 4);

    ASSERT_EQ(home.buildingUpgradeJobs.size(), 1u);
    const JobTime& job = home.buildingUpgradeJobs.front().time;
    clock.advance(1000);
    // 61,000 less the second that has passed. The time left follows the clock without any update,
    // and a full minute costs 1.
    EXPECT_EQ(job.remaining(), 60'000);
    EXPECT_EQ(job.hardCurrencyToFinish(), 1);
}

TEST_F(LoadSnapshot, knowsWhetherASeasonRuns) {
    wire::UserSnapshot snapshot;
    UserInfo user;
    loadUser(user, snapshot, city.basic);
    EXPECT_FALSE(user.seasonRemainingDurationHolder.inSeason) << "the server said nothing of one";

    wire::SeasonStatus& season = snapshot.serverMiscData.edit().seasonStatus.edit();
    season.remainingDurationInMillis = 500;
    loadUser(user, snapshot, city.basic);
    EXPECT_TRUE(user.seasonRemainingDurationHolder.inSeason);
    clock.advance(800);
    // 800 milliseconds pass where 500 were left. Unlike a job, the season stops at 0 and does not
    // go below.
    user.seasonRemainingDurationHolder.update();
    EXPECT_EQ(user.seasonRemainingDurationHolder.remainingDuration(), 0);
}

TEST_F(LoadSnapshot, findsTheStatsOfEveryOwner) {
    loadTown();
    HomeCityInfo& home = city.home;
    // Compares addresses, as callers write through this pointer; a copy would lose what they set.
    EXPECT_EQ(home.statLevelsOf({1, 102, StatOwnerType::TROOP}), &home.getTroopInfoByTypeId(102)->statLevels);
    EXPECT_EQ(home.statLevelsOf({5, 201, StatOwnerType::SPELL}), &home.getSpellInfoByTypeId(201)->statLevels);
    EXPECT_EQ(home.statLevelsOf({1, 1, StatOwnerType::HERO}), &home.getHeroInfoByTypeId(1)->statLevels);
    EXPECT_EQ(home.statLevelsOf({1, 101, StatOwnerType::TROOP}), nullptr) << "the player lacks this troop";

    // The army brings no stats for abilities, so the entry for 301 is made by this first question.
    home.statLevelsOf({1, 301, StatOwnerType::HERO_ABILITY})->set(1, 4);
    EXPECT_EQ(home.getHeroAbilityInfoByTypeId(301)->statLevels[1], 4) << "made once, then always the same";
    EXPECT_EQ(home.getHeroAbilityInfoByTypeId(301)->statLevels[9], 0) << "never raised";
}
