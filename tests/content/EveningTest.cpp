#include <gtest/gtest.h>

#include <cstdio>
#include <map>

#include "GameFiles.h"
#include "data/TypeIds.h"
#include "server/Player.h"

using namespace game_files;
using wire::ResultCodes;

// Plays by the numbers of the game and the rules of the server, and prints a diary, to tune the pace by.

namespace {

constexpr double second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour;

// Somebody without much of a plan: saves for the headquarters, and buys whatever is cheap beside it. They
// fight no battles and spend no gems, so others will be faster.
class Colonist {
public:
    Colonist() : player_(rules(), Player::newcomer(rules(), 1, 0)) { noteWhatIsNew(); }

    void playUntil(double end) {
        while (now_ < end) {
            harvest();
            if (!isBuilding()) build();
            improveSkills();
            passTime(std::min(end, now_ + 4 * second));
        }
    }
    // Works go on, mines fill.
    void stayAwayUntil(double end) { passTime(end); }

    int levelOf(int type) const {
        int level = 0;
        for (const CityBuilding& building : player_.state().buildings)
            if (building.typeId == type) level = std::max(level, building.level);
        return level;
    }
    int headquarters() const { return levelOf(BuildingTypeInfo::CITY_CENTER); }
    double now() const { return now_; }
    double longestWaitForNews() const { return std::max(longestWait_, now_ - lastNews_); }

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

    void passTime(double until) {
        player_.passTime(now_ = until);
        player_.takeNotices();
        noteWhatIsNew();
    }
    // Finished works and unlocked units.
    void noteWhatIsNew() {
        std::map<std::string, int> have;
        for (const CityBuilding& building : player_.state().buildings)
            have["building " + std::to_string(building.typeId) + ", number " +
                 std::to_string(building.instanceId)] = building.level;
        for (const auto& [troop, stats] : player_.state().troopStats)
            have["troop " + std::to_string(troop)] = 1;
        for (const auto& [spell, stats] : player_.state().spellStats)
            have["spell " + std::to_string(spell)] = 1;
        if (have == had_) return;
        for (const auto& [what, level] : have) {
            if (level == had_[what] || now_ == 0) continue;
            if (now_ < 20 * minute || what.starts_with("building 0") || !what.starts_with("building"))
                std::printf("%s %3.0f:%02.0f  %s, level %d\n",
                            now_ < day ? "" : ("day " + std::to_string(int(now_ / day) + 1)).c_str(),
                            std::floor(std::fmod(now_, day) / hour),
                            std::floor(std::fmod(now_, hour) / minute), what.c_str(), level);
        }
        longestWait_ = std::max(longestWait_, now_ - lastNews_);
        lastNews_ = now_;
        had_ = have;
    }

    Player player_;
    double now_ = 0;
    std::map<std::string, int> had_;
    double lastNews_ = 0, longestWait_ = 0;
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

TEST(Evening, isFullOfNewThingsAndTheLastLevelTakesWeeks) {
    Colonist colonist;
    colonist.playUntil(10 * minute);
    EXPECT_LE(colonist.longestWaitForNews(), 2.5 * minute);
    EXPECT_GE(colonist.headquarters(), 2);
    colonist.playUntil(3 * hour);
    EXPECT_GE(colonist.headquarters(), 3);
    EXPECT_LE(colonist.headquarters(), 4);

    // From then on a look in the morning, at noon and in the evening.
    while (colonist.headquarters() < 10 && colonist.now() < 100 * day) {
        colonist.stayAwayUntil(colonist.now() + (std::fmod(colonist.now(), day) < 12 * hour ? 5 : 14) * hour);
        colonist.playUntil(colonist.now() + 5 * minute);
    }
    EXPECT_GE(colonist.now(), 14 * day);
    EXPECT_LE(colonist.now(), 50 * day);
}
