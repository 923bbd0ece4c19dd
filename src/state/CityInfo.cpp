/*
 * Finds a city's records by type or instance id, walking the lists from the front. Callers get a
 * shared pointer to the record in the list, so what they change there changes the city; null means
 * that nothing fits. Hero abilities are the exception, as a missing one is created on request.
 * statLevelsOf builds on these lookups to reach the stat levels of any supported owner.
 */
#include "state/CityInfo.h"

#include <algorithm>

#include "data/TypeIds.h"

namespace {

// The first match in list order wins. Entries must not be null, since each one is dereferenced for
// the test.
template <class Record, class Fits>
std::shared_ptr<Record> firstOf(const SharedList<Record>& list, Fits fits) {
    const auto found =
        std::find_if(list.begin(), list.end(), [&](const auto& record) { return fits(*record); });
    return found == list.end() ? nullptr : *found;
}

}  // namespace

std::shared_ptr<BuildingInfo> BasicCityInfo::getBuildingInfoByTypeId(int buildingTypeId) const {
    return firstOf(buildings,
                   [=](const BuildingInfo& building) { return building.buildingTypeId == buildingTypeId; });
}
std::shared_ptr<BuildingInfo> BasicCityInfo::getBuildingInfoByInstanceId(int instanceId) const {
    return firstOf(buildings,
                   [=](const BuildingInfo& building) { return building.instanceId == instanceId; });
}
int BasicCityInfo::getBuildingLevelByTypeId(int buildingTypeId) const {
    const auto building = getBuildingInfoByTypeId(buildingTypeId);
    // Zero stands for a building that the city does not have.
    return building ? building->level : 0;
}

std::shared_ptr<TroopInfo> HomeCityInfo::getTroopInfoByTypeId(int troopTypeId) const {
    return firstOf(troops, [=](const TroopInfo& troop) { return troop.troopTypeId == troopTypeId; });
}
std::shared_ptr<SpellInfo> HomeCityInfo::getSpellInfoByTypeId(int spellTypeId) const {
    return firstOf(spells, [=](const SpellInfo& spell) { return spell.spellTypeId == spellTypeId; });
}
std::shared_ptr<HeroInfo> HomeCityInfo::getHeroInfoByTypeId(int heroId) const {
    return firstOf(heroes, [=](const HeroInfo& hero) { return hero.heroId == heroId; });
}
std::shared_ptr<HeroAbilityInfo> HomeCityInfo::getHeroAbilityInfoByTypeId(int typeId) {
    auto ability =
        firstOf(heroAbilities, [=](const HeroAbilityInfo& known) { return known.typeId == typeId; });
    // The new record joins the list at once, so the next call with this id returns the same one.
    if (!ability) {
        ability = std::make_shared<HeroAbilityInfo>();
        ability->typeId = typeId;
        heroAbilities.push_back(ability);
    }
    return ability;
}

// The result points into a record that the city's list keeps alive; don't hold it after that
// record may have been removed. Null means an unknown owner or an unsupported owner type.
StatLevels* HomeCityInfo::statLevelsOf(const StatIdentity& stat) {
    const auto levels = [](const auto& owner) { return owner ? &owner->statLevels : nullptr; };
    switch (stat.ownerType) {
        case StatOwnerType::SPELL:
            return levels(getSpellInfoByTypeId(stat.ownerId));
        case StatOwnerType::TROOP:
            return levels(getTroopInfoByTypeId(stat.ownerId));
        case StatOwnerType::HERO_ABILITY:
            // Even a mere query can add an ability here, so this case does not yield null.
            return levels(getHeroAbilityInfoByTypeId(stat.ownerId));
        case StatOwnerType::HERO:
            return levels(getHeroInfoByTypeId(stat.ownerId));
        default:
            return nullptr;
    }
}
