#include "data/SpecificInfo.h"

#include <algorithm>

namespace {

constexpr SpecificInfoName buildingInfos[] = {
    {1, "productionAmountsPerHourPerLevel", "Ore"},
    {2, "storageCapacitiesPerLevel", "ResourceCapacity"},
    {3, "resourceStorageCapacity", "ResourceCapacity"},
    {4, "requiredStarAmountPerLevel", ""},
    {5, "changeClassCosts", ""},
    {6, "changeClassDurations", ""},
    {7, "heroRestDurationsInSeconds", "Supply"},
    {8, "storageProtectionPercentagePerLevel", "ResourceProtection"},
    {9, "nextTargetCostsPerLevel", ""},
    {10, "nextTrialTargetCostsPerLevel", ""},
    {11, "requiredUserLevelPerBuildingLevel", ""},
    {12, "overlayIntervalPerLevel", ""},
    {200, "splashDamageRadiusPerLevel", "SpecialAbility"},
    {201, "maxTargetCountPerLevel", ""},
    {202, "energyRegenReductionPerLevel", "SpecialAbility"},
    {203, "attackSpeedReductionPerLevel", ""},
    {204, "movementSpeedReductionPerLevel", ""},
    {205, "effectDurationPerLevel", "SpecialAbility"},
    {206, "damageIncreasePerLevel", "SpecialAbility"},
    {207, "maxDamagePerLevel", ""},
    {208, "attacksFlying", ""},
    {209, "energyDrainPerLevel", "SpecialAbility"},
    {210, "minRangePerLevel", "Range"},
    {308, "damagePerLevel", "Damage"},
    {309, "rangePerLevel", "Range"},
    {310, "attackPeriodPerLevel", ""},
    {311, "fameRewardPerLevel", "MFFame"},
    {312, "defendingHeroDamageReductionPerLevel", ""},
};

constexpr SpecificInfoName abilityInfos[] = {
    {1, "damagePerLevelv2", "Damage"},
    {2, "lifePerLevelv2", "Health"},
    {3, "startingEnergyPerLevelv2", "Energy"},
    {4, "energyRegenPerLevelv2", "EnergyRegen"},
    {5, "healPerLevelv2", "Health"},
    {6, "durationPerLevelv2", "Time"},
    {7, "radiusPerLevelv2", "Range"},
    {8, "shotsPerMinutePerLevel", "Damage"},
    {9, "damagePerSecondPerLevel", "Damage"},
    {103, "energyGainForDestroyedBuildingPerLevel", ""},
    {104, "lifeRegenPerLevel", "HealthRegen"},
    {105, "attackSpeedPerLevel", ""},
    {106, "invisibilityDurationWhenHit", ""},
    {107, "lifeCostPerLevel", ""},
    {108, "damageMultiplierPerLevel", ""},
    {113, "disableTowerDurationPerLevel", ""},
    {115, "fireRateMultiplierPerLevel", ""},
    {116, "lifeGainForDestroyedBuildingPerLevel", ""},
    {117, "maxChargeCountPerLevel", ""},
    {118, "autoDeployPeriod", ""},
    {201, "extraTargetDamagesPerLevelv2", ""},
    {202, "extraTargetRadius", ""},
    {203, "flying", ""},
    {301, "spawnIntervalPerLevel", ""},
    {303, "attackPeriodPerLevel", ""},
    {304, "rangePerLevel", "Range"},
    {305, "speedPerLevel", "Speed"},
    {401, "energyCost", "Energy"},
    {402, "lifeRegen", "HealthRegen"},
    {403, "attackSpeed", ""},
    {404, "range", "Range"},
    {405, "speed", "Speed"},
    {406, "radius", "Range"},
    {407, "maxTargetCount", ""},
};

template <std::size_t count>
const SpecificInfoName& nameIn(const SpecificInfoName (&names)[count], int id) {
    return *std::lower_bound(std::begin(names), std::end(names), id,
                             [](const SpecificInfoName& name, int wanted) { return name.id < wanted; });
}

}  // namespace

const SpecificInfoName& nameOf(BuildingSpecificInfoType type) {
    return nameIn(buildingInfos, static_cast<int>(type));
}
const SpecificInfoName& nameOf(AbilitySpecificInfoType type) {
    return nameIn(abilityInfos, static_cast<int>(type));
}

std::optional<BuildingSpecificInfoType> determineBuildingSpecificInfoType(int windowContentId) {
    constexpr int rows[] = {1, 2, 3, 7, 8, 200, 202, 205, 206, 209, 308, 309, 311};
    if (!std::binary_search(std::begin(rows), std::end(rows), windowContentId)) return {};
    return static_cast<BuildingSpecificInfoType>(windowContentId);
}

std::optional<AbilitySpecificInfoType> determineTypeById(int statId) {
    if (statId < 1 || statId > 9) return {};
    return static_cast<AbilitySpecificInfoType>(statId);
}

template <class Type>
const PerLevel& SpecificInfoMap<Type>::operator[](Type type) const {
    if (const SpecificInfo* info = find(type)) return info->value;
    // One for each kind, so that the log can name what is missing.
    thread_local std::map<Type, PerLevel> nothing;
    return nothing.try_emplace(type, std::vector<double>{}, nameOf(type).name).first->second;
}
template class SpecificInfoMap<BuildingSpecificInfoType>;
template class SpecificInfoMap<AbilitySpecificInfoType>;
