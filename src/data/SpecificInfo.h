#pragma once

#include <optional>
#include <string_view>

// What a value is called in the data files (also the end of its text key, "ui.common.attributes.…"), and the
// icon shown beside it, "" if none.
struct SpecificInfoName {
    int id;
    std::string_view name;
    std::string_view assetId;
};

// The values that only some building types and tower classes have.
enum class BuildingSpecificInfoType {
    PRODUCTION_AMOUNTS_PER_HOUR_PER_LEVEL = 1,
    PRODUCER_STORAGE_CAPACITIES_PER_LEVEL = 2,
    RESOURCE_STORAGE_CAPACITIES = 3,
    REQUIRED_STAR_AMOUNT_PER_LEVEL = 4,
    CHANGE_TOWER_CLASS_COSTS = 5,
    CHANGE_TOWER_CLASS_DURATIONS = 6,             // seconds
    HERO_REST_DURATIONS_PER_LEVEL = 7,            // seconds
    STORAGE_PROTECTION_PERCENTAGE_PER_LEVEL = 8,  // a fraction
    NEXT_TARGET_COSTS_PER_LEVEL = 9,
    NEXT_TRIAL_TARGET_COSTS_PER_LEVEL = 10,
    REQUIRED_USER_LEVEL_PER_LEVEL = 11,
    OVERLAY_INTERVAL_PER_LEVEL = 12,  // milliseconds
    SPLASH_DAMAGE_RADIUS_PER_LEVEL = 200,
    MAX_TARGET_COUNT_PER_LEVEL = 201,
    ENERGY_REGEN_REDUCTION_PER_LEVEL = 202,
    ATTACK_SPEED_REDUCTION_PER_LEVEL = 203,
    MOVEMENT_SPEED_REDUCTION_PER_LEVEL = 204,
    EFFECT_DURATION_PER_LEVEL = 205,  // seconds
    DAMAGE_INCREASE_PER_LEVEL = 206,
    MAX_DAMAGE_PER_LEVEL = 207,
    ATTACKS_FLYING = 208,  // being there means yes
    ENERGY_DRAIN_PER_LEVEL = 209,
    MIN_RANGE_PER_LEVEL = 210,
    DAMAGE_PER_LEVEL = 308,
    RANGE_PER_LEVEL = 309,
    ATTACK_PERIOD_PER_LEVEL = 310,  // seconds
    FAME_REWARD_PER_LEVEL = 311,
    DEFENDING_HERO_DAMAGE_REDUCTION_PER_LEVEL = 312,
};
SpecificInfoName nameOf(BuildingSpecificInfoType type);
// A row of an info window, by its key or its number; nothing for what no window can show.
std::optional<BuildingSpecificInfoType> determineBuildingSpecificInfoType(std::string_view windowContent);

// The same for troops, spells, heroes and hero abilities. Those from 1 to 9 are also the ids of upgradable
// stats.
enum class AbilitySpecificInfoType {
    DAMAGE_PER_LEVEL = 1,
    LIFE_PER_LEVEL = 2,
    STARTING_ENERGY_PER_LEVEL = 3,
    ENERGY_REGEN_PER_LEVEL = 4,
    HEAL_PER_LEVEL = 5,
    DURATION_PER_LEVEL = 6,  // seconds
    RADIUS_PER_LEVEL = 7,
    SHOTS_PER_MINUTE_PER_LEVEL = 8,
    DAMAGE_PER_SECOND_PER_LEVEL = 9,
    ENERGY_GAIN_FOR_DESTROYED_BUILDING_PER_LEVEL = 103,
    LIFE_REGEN_PER_LEVEL = 104,
    ATTACK_SPEED_PER_LEVEL = 105,
    INVISIBILITY_DURATION_WHEN_HIT = 106,
    LIFE_COST_PER_LEVEL = 107,
    DAMAGE_MULTIPLIER_PER_LEVEL = 108,
    DISABLE_TOWER_DURATION_PER_LEVEL = 113,
    FIRE_RATE_MULTIPLIER_PER_LEVEL = 115,
    LIFE_GAIN_FOR_DESTROYED_BUILDING_PER_LEVEL = 116,
    MAX_CHARGE_COUNT_PER_LEVEL = 117,
    AUTO_DEPLOY_PERIOD = 118,              // seconds
    EXTRA_TARGET_DAMAGES_PER_LEVEL = 201,  // see TroopTypeDIO
    EXTRA_TARGET_RADIUS = 202,
    FLYING = 203,  // being there means yes
    SPAWN_INTERVAL_PER_LEVEL = 301,
    ATTACK_PERIOD_PER_LEVEL = 303,
    RANGE_PER_LEVEL = 304,
    SPEED_PER_LEVEL = 305,
    ENERGY_COST = 401,
    LIFE_REGEN = 402,
    ATTACK_SPEED = 403,  // seconds
    RANGE = 404,
    SPEED = 405,
    RADIUS = 406,
    MAX_TARGET_COUNT = 407,
};
SpecificInfoName nameOf(AbilitySpecificInfoType type);
// The upgradable ones, 1 to 9; nothing for any other id.
std::optional<AbilitySpecificInfoType> determineTypeById(int statId);
