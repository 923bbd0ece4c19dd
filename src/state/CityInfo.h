#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "base/Geometry.h"
#include "data/BuildingTypeInfo.h"
#include "data/CityRules.h"
#include "state/BuildingOverlayStateType.h"
#include "state/Jobs.h"
#include "wire/HeroSlots.h"

// The sign that hangs over a building, and when to look again whether it still fits.
struct BuildingOverlayStateInfo {
    BuildingOverlayStateType state = BuildingOverlayStateType::NO_OVERLAY;
    double updateIntervalMillis = 100000;  // 0: never looked at anew
    double lastUpdatedTime = 0;            // of the monotonic clock; 0 is never
};

// One building. Whoever shows a building may keep its record; the city forgets it when another city is
// loaded.
struct BuildingInfo {
    int level = 0;        // 0 while it is being built
    int instanceId = -1;  // -1 for a building that is only being placed
    int buildingTypeId = 0;
    double healthPoint = 0;
    Point position{};  // in tiles
    BuildingOverlayStateInfo overlayStateInfo{};

    std::optional<double> unharvestedResource{};  // of a gold mine
    const TowerTypeDIO* towerType = nullptr;      // the class of a tower

    bool isInCity() const { return instanceId >= 0; }
    bool isTrap() const { return CityRules::isTrap(buildingTypeId); }
};

// Levels of stats by stat id.
class StatLevels {
public:
    // A stat that was never raised is at level 0.
    int operator[](int statId) const {
        const auto found = levels_.find(statId);
        return found == levels_.end() ? 0 : found->second;
    }
    // A level that no stat can have ends at the nearest that one could.
    void set(int statId, int level) { levels_[statId] = std::clamp(level, 0, 1000); }
    const std::map<int, int>& all() const { return levels_; }
    bool operator==(const StatLevels&) const = default;

private:
    std::map<int, int> levels_;
};

// A hero, also one whom the player does not have yet, and how far he is trained.
struct HeroInfo {
    int heroId = 0;
    bool unlocked = false;  // owned or hired
    bool active = false;    // goes into battle
    bool hired = false;
    int level = 0;
    std::vector<wire::HeroSlot> slotsOfHero{};  // what the active hero takes into battle
    StatLevels statLevels{};
};

// The same of a troop, a spell and a hero's ability. All that holds for everybody's stands in the …TypeDIO.
struct TroopInfo {
    int level = 0;
    int troopTypeId = 0;
    StatLevels statLevels{};
};

struct SpellInfo {
    int level = 0;
    int spellTypeId = 0;
    StatLevels statLevels{};
};

struct HeroAbilityInfo {
    int typeId = 0;
    StatLevels statLevels{};
};

template <class Record>
using SharedList = std::vector<std::shared_ptr<Record>>;

// The city on the screen: at home the player's own, in a battle or replay the one that is attacked.
struct BasicCityInfo {
    SharedList<BuildingInfo>
        buildings;  // main building, mines, towers, storages, utility, traps, then new ones
    std::map<int, BuildingTypeInfo> buildingTypes;  // by type; none for types that are never offered
    int totalGoldCapacity = 0;

    // The first that fits; null if none does.
    std::shared_ptr<BuildingInfo> getBuildingInfoByTypeId(int buildingTypeId) const;
    std::shared_ptr<BuildingInfo> getBuildingInfoByInstanceId(int instanceId) const;
    int getBuildingLevelByTypeId(int buildingTypeId) const;  // of the first of that type; 0 if there is none
};

// The player's army and jobs, whatever city is on the screen.
struct HomeCityInfo {
    SharedList<TroopInfo> troops;  // those that the player has, in the order in which they are shown
    SharedList<SpellInfo> spells;
    SharedList<HeroInfo> heroes;           // all there are, once the city has a hall of heroes
    std::shared_ptr<HeroInfo> activeHero;  // the very one from the list
    SharedList<HeroAbilityInfo> heroAbilities;

    std::vector<BuildingUpgradeJob> buildingUpgradeJobs;
    std::vector<TowerChangeJob> towerChangeJobs;
    std::vector<UnitUpgradeJob> unitUpgradeJobs;
    std::vector<StatUpgradeJob> statUpgradeJobs;

    // Null if the player has none of that type.
    std::shared_ptr<TroopInfo> getTroopInfoByTypeId(int troopTypeId) const;
    std::shared_ptr<SpellInfo> getSpellInfoByTypeId(int spellTypeId) const;
    std::shared_ptr<HeroInfo> getHeroInfoByTypeId(int heroId) const;
    // Made when it is first asked for.
    std::shared_ptr<HeroAbilityInfo> getHeroAbilityInfoByTypeId(int typeId);

    // The levels that a stat identity names; null if the player lacks the owner.
    StatLevels* statLevelsOf(const StatIdentity& stat);
};

// All that the player has, and what stands in the city on the screen. UserInfo has who they are.
struct CityInfo {
    BasicCityInfo basic;
    HomeCityInfo home;
};
