/*
 * Two constant tables, one for buildings and towers and one for units, spells and hero abilities,
 * tie each constant to its key, its icon, the owners that may have it, the shape of its data and
 * its display in windows. Lookups go through the rows one by one, either by constant or by key, so
 * the order of rows carries no meaning. The numbers of the two enums overlap, 201 for instance
 * being in both, so an id means something only together with its table.
 */
#pragma once

#include "data/SpecificInfo.h"

// All that is to be said of the values that only some types have. A new one needs a constant in
// SpecificInfo.h, a row here and a text, "ui.common.attributes." and its key; windows that list it in their
// data then show it.
namespace SpecificInfoTable {

// Whose entries in the data files may have it.
enum Owner : unsigned { none = 0, building = 1, tower = 2, unit = 4, spell = 8, ability = 16 };

// A list by level, a single number, or gold by level.
enum Shape { perLevel, number, gold };

// Rows are written as aggregates, so fields at the end may be left out and take their defaults. To
// set a late field, all those before it must be spelled out, as the row for the minimum range does
// to reach its last one. Owners and hiddenFor are sets of bits: building | tower is 3. The default
// of isListed reads assetId, which works because members are initialised in the order of their
// declaration; moving it above assetId would break that.
template <class Type>
struct Row {
    // Needs exactly one row for each constant: nameOf stops at the first match and relies on
    // finding one.
    Type type;
    std::string_view key;      // in the data files
    std::string_view assetId;  // the icon beside it, "" if none
    unsigned owners = none;
    Shape shape = perLevel;
    unsigned hiddenFor = none;         // those whose windows leave it out
    bool isListed = !assetId.empty();  // by info windows, if their data name it
};

using B = BuildingSpecificInfoType;
// The effect duration shows how the fields combine: buildings and towers may both have it, tower
// windows leave it out, and its icon still makes it listed. Being hidden for an owner and being
// listed are thus separate matters. Icons do not identify a row, as both kinds of storage capacity
// share one.
inline constexpr Row<B> buildings[] = {
    {B::PRODUCTION_AMOUNTS_PER_HOUR_PER_LEVEL, "productionAmountsPerHourPerLevel", "Ore", building},
    {B::PRODUCER_STORAGE_CAPACITIES_PER_LEVEL, "storageCapacitiesPerLevel", "ResourceCapacity", building},
    {B::RESOURCE_STORAGE_CAPACITIES, "resourceStorageCapacity", "ResourceCapacity", building, gold},
    {B::REQUIRED_STAR_AMOUNT_PER_LEVEL, "requiredStarAmountPerLevel", "", building},
    {B::CHANGE_TOWER_CLASS_COSTS, "changeClassCosts", "", building, gold},
    {B::CHANGE_TOWER_CLASS_DURATIONS, "changeClassDurations", "", building},
    {B::HERO_REST_DURATIONS_PER_LEVEL, "heroRestDurationsInSeconds", "Supply", building},
    {B::STORAGE_PROTECTION_PERCENTAGE_PER_LEVEL, "storageProtectionPercentagePerLevel", "ResourceProtection",
     building},
    {B::NEXT_TARGET_COSTS_PER_LEVEL, "nextTargetCostsPerLevel", "", building, gold},
    {B::NEXT_TRIAL_TARGET_COSTS_PER_LEVEL, "nextTrialTargetCostsPerLevel", "", building, gold},
    {B::REQUIRED_USER_LEVEL_PER_LEVEL, "requiredUserLevelPerBuildingLevel", "", building},
    {B::OVERLAY_INTERVAL_PER_LEVEL, "overlayIntervalPerLevel", "", building},
    {B::SPLASH_DAMAGE_RADIUS_PER_LEVEL, "splashDamageRadiusPerLevel", "SpecialAbility", building | tower},
    {B::MAX_TARGET_COUNT_PER_LEVEL, "maxTargetCountPerLevel", "", tower},
    {B::ENERGY_REGEN_REDUCTION_PER_LEVEL, "energyRegenReductionPerLevel", "SpecialAbility", tower},
    {B::ATTACK_SPEED_REDUCTION_PER_LEVEL, "attackSpeedReductionPerLevel", "", tower},
    {B::MOVEMENT_SPEED_REDUCTION_PER_LEVEL, "movementSpeedReductionPerLevel", "", tower, perLevel, tower},
    {B::EFFECT_DURATION_PER_LEVEL, "effectDurationPerLevel", "SpecialAbility", building | tower, perLevel,
     tower},
    {B::DAMAGE_INCREASE_PER_LEVEL, "damageIncreasePerLevel", "SpecialAbility", tower},
    {B::MAX_DAMAGE_PER_LEVEL, "maxDamagePerLevel", "", tower, perLevel, tower},
    {B::ATTACKS_FLYING, "attacksFlying", "", tower, number, tower},
    {B::ENERGY_DRAIN_PER_LEVEL, "energyDrainPerLevel", "SpecialAbility", building},
    // How near is too near is only told to whoever chooses a tower's class.
    {B::MIN_RANGE_PER_LEVEL, "minRangePerLevel", "Range", tower, perLevel, none, false},
    {B::DAMAGE_PER_LEVEL, "damagePerLevel", "Damage", building},
    {B::RANGE_PER_LEVEL, "rangePerLevel", "Range", building},
    {B::ATTACK_PERIOD_PER_LEVEL, "attackPeriodPerLevel", "", building},
    {B::FAME_REWARD_PER_LEVEL, "fameRewardPerLevel", "MFFame", building},
    {B::DEFENDING_HERO_DAMAGE_REDUCTION_PER_LEVEL, "defendingHeroDamageReductionPerLevel", "", building},
};

using A = AbilitySpecificInfoType;
// Rows with the owner none still have to be here, because nameOf needs a row for their constants
// too; starting energy, for example, is an upgradable stat that StatMapUtil takes from a field of
// the hero. Some values come twice, as a list by level and as a single number, each with its own
// constant and key: "rangePerLevel" and "range" both belong to spells.
inline constexpr Row<A> abilities[] = {
    {A::DAMAGE_PER_LEVEL, "damagePerLevelv2", "Damage", spell | ability},
    {A::LIFE_PER_LEVEL, "lifePerLevelv2", "Health", spell},
    {A::STARTING_ENERGY_PER_LEVEL, "startingEnergyPerLevelv2", "Energy", none},
    {A::ENERGY_REGEN_PER_LEVEL, "energyRegenPerLevelv2", "EnergyRegen", none},
    {A::HEAL_PER_LEVEL, "healPerLevelv2", "Health", spell | ability},
    {A::DURATION_PER_LEVEL, "durationPerLevelv2", "Time", spell | ability},
    {A::RADIUS_PER_LEVEL, "radiusPerLevelv2", "Range", spell},
    {A::SHOTS_PER_MINUTE_PER_LEVEL, "shotsPerMinutePerLevel", "Damage", ability},
    {A::DAMAGE_PER_SECOND_PER_LEVEL, "damagePerSecondPerLevel", "Damage", ability},
    {A::ENERGY_GAIN_FOR_DESTROYED_BUILDING_PER_LEVEL, "energyGainForDestroyedBuildingPerLevel", "Energy",
     ability},
    {A::LIFE_REGEN_PER_LEVEL, "lifeRegenPerLevel", "HealthRegen", ability},
    {A::ATTACK_SPEED_PER_LEVEL, "attackSpeedPerLevel", "", ability},
    {A::INVISIBILITY_DURATION_WHEN_HIT, "invisibilityDurationWhenHit", "", ability},
    {A::LIFE_COST_PER_LEVEL, "lifeCostPerLevel", "", ability},
    {A::DAMAGE_MULTIPLIER_PER_LEVEL, "damageMultiplierPerLevel", "", ability},
    {A::DISABLE_TOWER_DURATION_PER_LEVEL, "disableTowerDurationPerLevel", "", ability},
    {A::FIRE_RATE_MULTIPLIER_PER_LEVEL, "fireRateMultiplierPerLevel", "", ability},
    {A::LIFE_GAIN_FOR_DESTROYED_BUILDING_PER_LEVEL, "lifeGainForDestroyedBuildingPerLevel", "", ability},
    {A::MAX_CHARGE_COUNT_PER_LEVEL, "maxChargeCountPerLevel", "", ability},
    {A::AUTO_DEPLOY_PERIOD, "autoDeployPeriod", "", ability, number, ability},
    {A::EXTRA_TARGET_DAMAGES_PER_LEVEL, "extraTargetDamagesPerLevelv2", "", none},
    {A::EXTRA_TARGET_RADIUS, "extraTargetRadius", "", unit, number, unit},
    {A::FLYING, "flying", "", unit, number, unit},
    {A::SPAWN_INTERVAL_PER_LEVEL, "spawnIntervalPerLevel", "", spell},
    {A::ATTACK_PERIOD_PER_LEVEL, "attackPeriodPerLevel", "", spell, perLevel, spell},
    {A::RANGE_PER_LEVEL, "rangePerLevel", "Range", spell, perLevel, spell},
    {A::SPEED_PER_LEVEL, "speedPerLevel", "Speed", spell},
    {A::ENERGY_COST, "energyCost", "Energy", spell | ability, number},
    {A::LIFE_REGEN, "lifeRegen", "HealthRegen", none},
    {A::ATTACK_SPEED, "attackSpeed", "", spell, number, spell},
    {A::RANGE, "range", "Range", spell, number},
    {A::SPEED, "speed", "Speed", none},
    {A::RADIUS, "radius", "Range", spell, number},
    {A::MAX_TARGET_COUNT, "maxTargetCount", "", ability, number, ability},
};

}  // namespace SpecificInfoTable
