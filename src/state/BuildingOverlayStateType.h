#pragma once

// What hangs over a building. The first three show running jobs and outrank the hints.
enum class BuildingOverlayStateType {
    NO_OVERLAY = 0,
    UPGRADE_BUILDING = 1,
    TOWER_HEAD_CHANGE = 2,
    STAT_UPGRADE = 3,
    HARVEST_MINE_INDICATOR = 50,
    HARVEST_MINE_OVERFLOW_INDICATOR = 51,
    IMPROVE_INDICATOR = 52,
};

constexpr bool isHighPriority(BuildingOverlayStateType state) {
    return state != BuildingOverlayStateType::NO_OVERLAY &&
           state < BuildingOverlayStateType::HARVEST_MINE_INDICATOR;
}
