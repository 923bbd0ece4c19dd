/*
 * Answers look-ups from the newest of a stack of rule tables. The constructor lays down a default
 * set, each successful init() puts a freshly read one on top, and the getters go through now() to
 * the last. Older sets are kept until the object goes, so pointers and references handed out
 * earlier stay valid but still show the old rules; ask again after init() to see the new ones.
 */
#include "data/DomainInfo.h"

#include <algorithm>
#include <cmath>

#include "data/DomainTables.h"
#include "data/TypeIds.h"

DomainInfo::DomainInfo() {
    // now() takes the last element, so there must be one before the first init(). Until then
    // look-ups by id find nothing, and the limits of the player's name are 3 and 12.
    tables_.push_back(std::make_unique<Tables>());
}
// Defined here because unique_ptr needs the full Tables to delete them, and the header only
// declares that type.
DomainInfo::~DomainInfo() = default;

void DomainInfo::init(const GameDataFiles& files) {
    // readDomain() finishes before push_back() starts, so if it throws, the old tables remain the
    // last.
    tables_.push_back(readDomain(files, now()));
}

const BuildingTypeDIO* DomainInfo::getBuilding(int id) const {
    return now().buildings.find(id);
}
const DomainInfo::List<BuildingTypeDIO>& DomainInfo::getBuildings() const {
    return now().buildings.list;
}
DomainInfo::List<BuildingTypeDIO> DomainInfo::getBuildingsByBuildMenuCategory(
    BuildMenuCategory category) const {
    List<BuildingTypeDIO> found;
    std::copy_if(getBuildings().begin(), getBuildings().end(), std::back_inserter(found),
                 [&](const BuildingTypeDIO* building) { return building->buildMenuCategory == category; });
    return found;
}
const ConstructableKindTypeDIO* DomainInfo::getConstructableKind(int id) const {
    return now().buildingKinds.find(id);
}
const DomainInfo::List<ConstructableKindTypeDIO>& DomainInfo::getBuildingKinds() const {
    return now().buildingKinds.list;
}
const TowerTypeDIO* DomainInfo::getTowerType(int id) const {
    return now().towerTypes.find(id);
}
const DomainInfo::List<TowerTypeDIO>& DomainInfo::getTowerTypes() const {
    return now().towerTypes.list;
}

const TroopTypeDIO* DomainInfo::getTroop(int id) const {
    return now().troops.find(id);
}
const DomainInfo::List<TroopTypeDIO>& DomainInfo::getTroops() const {
    return now().troops.list;
}
// RecordTable::add() puts two records with one id both into the list, while the map keeps the
// later. So a list can be longer than its map.
const DomainInfo::Map<TroopTypeDIO>& DomainInfo::getTroopMap() const {
    return now().troops.byId;
}
const SpellTypeDIO* DomainInfo::getSpell(int id) const {
    return now().spells.find(id);
}
const DomainInfo::List<SpellTypeDIO>& DomainInfo::getSpells() const {
    return now().spells.list;
}
const DomainInfo::Map<SpellTypeDIO>& DomainInfo::getSpellMap() const {
    return now().spells.byId;
}
const HeroTypeDIO* DomainInfo::getHero(int id) const {
    return now().heroes.find(id);
}
const DomainInfo::List<HeroTypeDIO>& DomainInfo::getHeroVector() const {
    return now().heroes.list;
}
const DomainInfo::Map<HeroTypeDIO>& DomainInfo::getHeroMap() const {
    return now().heroes.byId;
}
const HeroAbilityTypeDIO* DomainInfo::getHeroAbility(int id) const {
    return now().heroAbilities.find(id);
}
const AbilitySpecificInfoMap& DomainInfo::heroAbilityValues(int id) const {
    // Static, as a reference to it is returned and must outlive the call.
    static const AbilitySpecificInfoMap none;
    const HeroAbilityTypeDIO* ability = getHeroAbility(id);
    return ability ? ability->specificInfo : none;
}
const DomainInfo::List<HeroAbilityTypeDIO>& DomainInfo::getHeroAbilities() const {
    return now().heroAbilities.list;
}

const HeroStatDIO* DomainInfo::getHeroStat(int statId) const {
    return now().heroStats.find(statId);
}
const TroopStatDIO* DomainInfo::getTroopStat(int statId) const {
    return now().troopStats.find(statId);
}
const SpellStatDIO* DomainInfo::getSpellStat(int statId) const {
    return now().spellStats.find(statId);
}
const HeroAbilityStatDIO* DomainInfo::getHeroAbilityStat(int statId) const {
    return now().heroAbilityStats.find(statId);
}
const BaseStatDIO* DomainInfo::getStat(int ownerType, int statId) const {
    // Stat ids are looked up per kind of owner, so the same id may mean another stat for another
    // owner. An unknown owner gives null, just as an unknown id does.
    switch (ownerType) {
        case StatOwnerType::SPELL:
            return getSpellStat(statId);
        case StatOwnerType::TROOP:
            return getTroopStat(statId);
        case StatOwnerType::HERO_ABILITY:
            return getHeroAbilityStat(statId);
        case StatOwnerType::HERO:
            return getHeroStat(statId);
        default:
            return nullptr;
    }
}
const std::vector<int>& DomainInfo::getAvailableHeroStats() const {
    return now().availableHeroStats;
}

const TitleTypeDIO* DomainInfo::getTitle(int id) const {
    return now().titles.find(id);
}
const DomainInfo::List<TitleTypeDIO>& DomainInfo::titleVector() const {
    return now().titles.list;
}
const AchievementTypeDIO* DomainInfo::getAchievement(int id) const {
    return now().achievements.find(id);
}
const DomainInfo::List<AchievementTypeDIO>& DomainInfo::getAchievements() const {
    return now().achievements.list;
}
int DomainInfo::playerNameMinCharacters() const {
    return now().playerNameMinCharacters;
}
int DomainInfo::playerNameMaxCharacters() const {
    return now().playerNameMaxCharacters;
}

int DomainInfo::getStarReward(double damage) const {
    // Counts down, so the first threshold reached is the highest. With {0, 0.3, 0.6, 1} and damage
    // 0.7, 3 stars fail at 1 and 2 stars pass at 0.6. With no thresholds, or just one, the loop
    // body does not run and the answer is 0.
    const std::vector<double>& thresholds = now().starThresholds;
    // No star costs nothing: the threshold of 0 stars is never asked.
    for (std::size_t stars = thresholds.size(); stars-- > 1;)
        if (thresholds[stars] <= damage) return static_cast<int>(stars);
    return 0;
}
double DomainInfo::getPreBattleDuration() const {
    return now().preBattleDuration;
}
double DomainInfo::getBattleDuration(double restRatio) const {
    // Rounded down to whole milliseconds: 100001 at a ratio of 0.5 gives 50000. The ratio is used
    // as given, without a limit.
    return std::floor(now().battleDuration * restRatio);
}

const TerrainVisualDIO& DomainInfo::terrainVisualDIO() const {
    return now().terrain;
}
