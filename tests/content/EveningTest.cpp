#include <gtest/gtest.h>

#include <cstdio>
#include <limits>
#include <map>

#include "GameFiles.h"
#include "base/Clock.h"
#include "data/BuildingTypeInfo.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "server/BattleService.h"
#include "server/Raid.h"
#include "wire/BuildingMessages.h"

using namespace game_files;
using wire::ResultCodes;

// Plays by the numbers of the game and the rules of the server, and prints a diary, to tune the pace by.

namespace {

constexpr double second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour;

const Content& content() {
    static const Content content(folder);
    return content;
}

// Somebody without much of a plan: saves for the headquarters, buys whatever is cheap beside it, and storms
// the next best city as soon as the hero has rested. Gems are spent in the lessons alone.
class Colonist : private Company {
public:
    Colonist() { useClock(&clock_); }
    ~Colonist() override { useClock(nullptr); }

    // What the lessons ask for, and the time that it takes to read them.
    void learn() {
        fight();
        passTime(minute);  // for the name and the build menu
        const BuildingTypeDIO& academy = *rules().getBuilding(BuildingTypeInfo::TROOP_ACADEMY);
        ASSERT_TRUE(start(nextWork(academy)));
        ASSERT_EQ(player_.finishConstruction(player_.state().buildings.back().instanceId),
                  ResultCodes::RESULT_SUCCESS);
        fight();
        player_.completeTutorial();
    }
    void playUntil(double end) {
        while (now() < end) {
            harvest();
            if (!isBuilding()) build();
            improveSkills();
            if (player_.restRatio() == 1) fight();
            const double step = std::clamp(end - now(), 0.0, 4 * second);
            longestWait_ = std::max(longestWait_, waited_ += step);
            passTime(step);
        }
    }
    // Works go on, mines fill.
    void stayAwayUntil(double end) { passTime(end - now()); }

    int levelOf(int type) const {
        int level = 0;
        for (const CityBuilding& building : player_.state().buildings)
            if (building.typeId == type) level = std::max(level, building.level);
        return level;
    }
    int headquarters() const { return levelOf(BuildingTypeInfo::CITY_CENTER); }
    double now() const { return clock_.wallTime(); }
    // When something of the diary came for the first time.
    double timeOf(const std::string& what) const {
        const auto found = diary_.find(what);
        return found == diary_.end() ? std::numeric_limits<double>::infinity() : found->second;
    }
    // Between two pieces of news, while no battle is on.
    double longestWait() const { return longestWait_; }
    // The share of battles that brought a star.
    double victories() const {
        const int won = static_cast<int>(wire::AchievementFamilyType::CONQUEROR);
        return 1.0 * player_.state().achievements.at(won).progress / player_.state().attacks;
    }

private:
    struct Work {
        const BuildingTypeDIO* type = nullptr;
        int instance = 0;  // 0: a new building
        double price = 0;
    };

    void harvest() {
        for (const CityBuilding& building : std::vector(player_.state().buildings))
            if (building.typeId == BuildingTypeInfo::RESOURCE_PRODUCER && building.stock >= 50)
                player_.harvest(building.instanceId);
    }
    bool isBuilding() const {
        return std::ranges::any_of(player_.state().jobs,
                                   [](const CityJob& job) { return job.kind == CityJob::Kind::building; });
    }

    void build() {
        const BuildingTypeDIO& center = *rules().getBuilding(BuildingTypeInfo::CITY_CENTER);
        const int next = headquarters() + 1;
        bool isSaving = next <= center.maxLevel;
        if (isSaving) {
            for (const PrerequisiteDIO& needed :
                 center.buildingPrerequisitesPerLevel[static_cast<std::size_t>(next)]) {
                if (levelOf(needed.id) >= needed.level) continue;
                isSaving = false;
                if (start(nextWork(*rules().getBuilding(needed.id)))) return;
            }
        }
        if (isSaving && start(nextWork(center))) {
            EXPECT_GE(
                player_.state().level,
                center.buildingSpecificInfo[BuildingSpecificInfoType::REQUIRED_USER_LEVEL_PER_LEVEL][next])
                << "The player has the gold for headquarters " << next << ", but not the experience.";
            return;
        }

        Work cheapest;
        for (const BuildingTypeDIO* type : rules().getBuildings()) {
            if (type->buildMenuCategory == BuildMenuCategory::UNKNOWN) continue;
            const Work work = nextWork(*type);
            if (work.price > 0 && (!cheapest.type || work.price < cheapest.price)) cheapest = work;
        }
        if (cheapest.type && cheapest.price < (isSaving ? 0.15 : 1) * player_.state().gold) start(cheapest);
    }

    // Another one if there may be one, else the next level of the lowest. The price is 0 if neither is
    // allowed.
    Work nextWork(const BuildingTypeDIO& type) const {
        const CityBuilding* lowest = nullptr;
        std::size_t standing = 0;
        for (const CityBuilding& building : player_.state().buildings) {
            if (building.typeId != type.id) continue;
            ++standing;
            if (!lowest || building.level < lowest->level) lowest = &building;
        }
        const auto& perInstance = type.buildingPrerequisitesPerInstance;
        if (standing + 1 < perInstance.size() && headquarters() >= perInstance[standing + 1].front().level)
            return {&type, 0, type.resourceCosts[1]};
        const bool isFree =
            lowest && (lowest->level < headquarters() || type.id == BuildingTypeInfo::CITY_CENTER);
        return {&type, lowest ? lowest->instanceId : 0,
                isFree ? type.resourceCosts.exactly(lowest->level + 1).value_or(0) : 0};
    }

    bool start(const Work& work) {
        if (work.price <= 0 || work.price > player_.state().gold) return false;
        if (work.instance != 0) {
            wire::UpgradeBuildingMessage wish;
            wish.instanceId = work.instance;
            return player_.upgrade(wish) == ResultCodes::RESULT_SUCCESS;
        }
        for (int place = 0; place < 37 * 37; ++place) {
            wire::ConstructBuildingMessage wish;
            wish.typeId = work.type->id;
            wish.position = wire::ParcelPosition{place % 37 - 18, place / 37 - 18, {}};
            if (player_.construct(wish) == ResultCodes::RESULT_SUCCESS) return true;
        }
        return false;
    }

    // Small change goes here.
    void improveSkills() {
        improve(StatOwnerType::HERO, player_.state().heroStats);
        improve(StatOwnerType::HERO_ABILITY, player_.state().abilityStats);
        improve(StatOwnerType::TROOP, player_.state().troopStats);
        improve(StatOwnerType::SPELL, player_.state().spellStats);
    }
    void improve(int ownerType, const std::map<int, LevelByStat>& units) {
        for (const CityJob& job : player_.state().jobs)
            if (job.kind == CityJob::Kind::stat && job.statType == ownerType) return;
        for (const auto& [unit, stats] : units)
            for (const auto& [stat, level] : stats) {
                const std::optional<double> price =
                    rules().getStat(ownerType, stat)->upgradeCostsPerLevel.exactly(level + 1);
                if (!price || *price > 0.05 * player_.state().gold) continue;
                wire::UpgradeStatMessage wish;
                wish.statType = static_cast<wire::StatType>(ownerType);
                wish.unitId = unit;
                wish.statId = stat;
                if (player_.upgradeStat(wish) == ResultCodes::RESULT_SUCCESS) return;
            }
    }

    // --- Battles

    void fight() {
        wire::NextTargetResponseMessage city;
        takeNewestAlong();
        if (battles_.nextTarget(player_, false, city) != ResultCodes::RESULT_SUCCESS) return;
        passTime(20 * second);  // to look at it, and to find a place for the hero
        ASSERT_EQ(battles_.start(player_, battles_.ownVersion()), ResultCodes::RESULT_SUCCESS);
        wire::BattleFragment lastPack;
        lastPack.deltaTimes.push_back(wire::encode(wire::BattleDeltaTimePack{.pack = Bytes{16}}));
        lastPack.deploys.push_back(
            wire::encode(wire::DeploymentMessage{.deployType = player_.state().activeHero, .frameNum = 1}));
        battles_.record(player_, lastPack);
        const PlayerState before = player_.state();
        battles_.end(player_, {});

        const PlayerState& after = player_.state();
        std::printf("%s  battle %d: %d stars, %.0f gold, %d fame\n", clockFace().c_str(), after.attacks,
                    after.stars - before.stars, after.gold - before.gold,
                    static_cast<int>(after.fame - before.fame));
        if (after.tutorialCompleted) note("battle of one's own choice");
        passTime(10 * second);  // to read the result
        player_.returnHome();
        waited_ = 0;
    }
    void takeNewestAlong() {
        const auto& troops = player_.state().troopStats;
        std::vector<wire::HeroSlot> changed;
        int slot = 0;
        for (auto troop = troops.rbegin(); troop != troops.rend() && slot < Raid::slotsOfAHero; ++troop)
            player_.changeHeroSlot({slot++, wire::HeroSlotType::TROOP, troop->first, {}}, changed);
    }
    // The battle is fought when it should be judged.
    BattleVerdict storm(const FoughtBattle& battle) {
        HeadlessBattle fight(content().rules(), settingOf(content(), battle));
        Raid::Army army;
        for (const wire::HeroSlot& slot : battle.report.battleSetup->attackerHeroSlots->slots)
            if (*slot.slotType != wire::HeroSlotType::EMPTY) army.slots.push_back(*slot.id);
        Raid::storm(fight, army, Raid::landing(player_.state().attacks));  // from another side each time
        const BattleResultInfo result = fight.end().result;
        passTime(rules().getBattleDuration() - result.remainingDurationInSeconds * second);
        return {.damage = result.damagePercent, .secondsLeft = result.remainingDurationInSeconds};
    }

    bool isPlaying(std::int64_t) const override { return true; }
    Player* find(std::int64_t) override { return &player_; }
    void keepAndTell(std::int64_t, std::optional<Notice>) override {}
    void alsoKeep(std::function<void()>) override {}

    // --- Time

    void passTime(double duration) {
        clock_.advance(std::llround(duration));
        player_.passTime(now());
        player_.takeNotices();
        noteWhatIsNew();
    }
    // Finished works, unlocked units, titles.
    void noteWhatIsNew() {
        const PlayerState& my = player_.state();
        note("title " + std::to_string(Player::titleId(rules(), my.fame)));
        for (const CityBuilding& building : my.buildings) {
            if (building.typeId == BuildingTypeInfo::CITY_CENTER)
                note("headquarters " + std::to_string(building.level));
            else if (building.level > 0)
                note("building " + std::to_string(building.typeId) + ", number " +
                     std::to_string(building.instanceId) + ", level " + std::to_string(building.level));
        }
        for (const auto& [troop, stats] : my.troopStats) note("troop " + std::to_string(troop));
        for (const auto& [spell, stats] : my.spellStats) note("spell " + std::to_string(spell));
    }
    void note(const std::string& what) {
        if (!diary_.try_emplace(what, now()).second || now() == 0) return;
        if (now() < 3 * hour || !what.starts_with("building"))
            std::printf("%s  %s\n", clockFace().c_str(), what.c_str());
        waited_ = 0;
    }
    std::string clockFace() const {
        const int minutes = static_cast<int>(now() / minute);
        char text[40];
        std::snprintf(text, sizeof text, "day %d %2d:%02d", minutes / 1440 + 1, minutes / 60 % 24,
                      minutes % 60);
        return text;
    }

    static PlayerState newcomer() {
        PlayerState newcomer = Player::newcomer(rules(), 1, 0);
        newcomer.tutorialCompleted = false;
        return newcomer;
    }

    DrivenClock clock_{1, 0};
    Player player_{rules(), newcomer()};
    Accounts accounts_{":memory:"};
    BattleService battles_{
        content(),
        accounts_,
        *this,
        {.judge = [this](const FoughtBattle& battle) { return storm(battle); }, .storm = {}},
        [](const auto& work, const auto& then) { work(), then(); }};
    std::map<std::string, double> diary_;
    double waited_ = 0, longestWait_ = 0;
};

}  // namespace

// A price above what can be stored would be a wall, not a goal.
TEST(Prices, fitIntoTheStoragesOfTheirTime) {
    const BuildingTypeDIO& center = *rules().getBuilding(BuildingTypeInfo::CITY_CENTER);
    for (int level = 1; level < center.maxLevel; ++level) {
        // A headquarters of this level with no more than the next one asks for.
        CityRules::Buildings city{{center.id, level}};
        for (const PrerequisiteDIO& needed :
             center.buildingPrerequisitesPerLevel[static_cast<std::size_t>(level) + 1])
            city.push_back({needed.id, needed.level});
        const double room = CityRules::goldCapacity(city, rules());
        EXPECT_LE(center.resourceCosts[level + 1], room) << "headquarters " << level + 1;
        for (const BuildingTypeDIO* type : rules().getBuildings())
            EXPECT_LE(type->resourceCosts[level], room) << "building " << type->id << ", level " << level;
        for (const BaseStatDIO* stat :
             {rules().getHeroStat(1), rules().getTroopStat(1), rules().getSpellStat(1)})
            EXPECT_LE(stat->upgradeCostsPerLevel[3 * level], room) << "stats of level " << 3 * level;
    }
}
TEST(Prices, areWorthTheirStorage) {
    EXPECT_EQ(CityRules::goldCapacity({{BuildingTypeInfo::STOCKPILE, 0}}, rules()), 0) << "not finished yet";
    for (const int type : {BuildingTypeInfo::CITY_CENTER, BuildingTypeInfo::STOCKPILE})
        for (int level = 1; level < rules().getBuilding(type)->maxLevel; ++level)
            EXPECT_GT(CityRules::goldCapacity({{type, level + 1}}, rules()),
                      CityRules::goldCapacity({{type, level}}, rules()))
                << "building " << type << " to level " << level + 1;
}

TEST(Evening, alwaysHasSomethingToLookForwardTo) {
    Colonist colonist;
    colonist.learn();
    colonist.playUntil(30 * minute);
    EXPECT_LE(colonist.longestWait(), 4 * minute) << "newcomers have not yet decided to stay";
    colonist.playUntil(3 * hour);
    colonist.stayAwayUntil(13 * hour);
    colonist.playUntil(13.2 * hour);
    colonist.stayAwayUntil(24 * hour);
    colonist.playUntil(26 * hour);

    // Chance moves the titles by a quarter of an hour and more. Whoever thinks is faster.
    struct Milestone {
        const char* what;
        double earliest, latest;
        const char* why;
    } const milestones[] = {
        {"battle of one's own choice", 0, 12 * minute, "who has just learnt to fight wants to"},
        {"headquarters 2", 3 * minute, 10 * minute, "the first step is part of finding out how it goes"},
        {"headquarters 3", 10 * minute, 25 * minute, "who came only to have a look leaves with a real city"},
        {"title 2", 12 * minute, 100 * minute, "the first evening ends with a name to be proud of"},
        {"headquarters 4", 1 * hour, 2.5 * hour, "but the great step takes the whole of it"},
        {"headquarters 5", 4 * hour, 25 * hour, "is begun in the evening and a gift in the morning"},
        {"title 3", 1 * hour, 26 * hour, "the second day brings what the first one did"},
    };
    for (const Milestone& milestone : milestones) {
        EXPECT_GE(colonist.timeOf(milestone.what), milestone.earliest)
            << milestone.what << ": " << milestone.why;
        EXPECT_LE(colonist.timeOf(milestone.what), milestone.latest)
            << milestone.what << ": " << milestone.why;
    }
    EXPECT_GE(colonist.victories(), 0.5) << "even with a plain plan: nobody comes back to lose";
}

TEST(Weeks, passBeforeTheLastLevel) {
    Colonist colonist;
    colonist.learn();
    colonist.playUntil(3 * hour);
    // From then on a look in the morning, at noon and in the evening.
    while (colonist.headquarters() < 10 && colonist.now() < 100 * day) {
        colonist.stayAwayUntil(colonist.now() + (std::fmod(colonist.now(), day) < 12 * hour ? 5 : 14) * hour);
        colonist.playUntil(colonist.now() + 5 * minute);
    }
    EXPECT_GE(colonist.now(), 14 * day);
    EXPECT_LE(colonist.now(), 50 * day);
    EXPECT_GE(colonist.victories(), 0.5) << "the army keeps up with the headquarters";
}
