#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "data/Enumerations.h"
#include "data/PerLevel.h"
#include "data/SpecificInfoMap.h"
#include "data/VisualTypes.h"

// A building that must stand, at this level or above.
struct PrerequisiteDIO {
    int id = 0;  // building type
    int level = 0;

    bool operator==(const PrerequisiteDIO&) const = default;
};
using Prerequisites = std::vector<PrerequisiteDIO>;

// Main, economy, military or defence: the colour of a building's card.
struct ConstructableKindTypeDIO {
    int id = 0;
    int color = 0x00FF00;
    int outline = 0xFFFFFF;
};

// What all buildings of a type have in common. Lists go by level.
struct BuildingTypeDIO {
    int id = 0;  // BuildingTypeInfo
    const ConstructableKindTypeDIO* kind = nullptr;
    int baseSize = 0;  // side of the footprint, in tiles
    int maxLevel = 0;
    int maxInstances = 0;
    BuildMenuCategory buildMenuCategory = BuildMenuCategory::UNKNOWN;
    int visualOrder = 0;

    // To reach a level; construction is level 1. Ask resourceCosts.exactly(): there is no price past the end.
    PerLevel resourceCosts;             // gold
    PerLevel upgradeDurationsPerLevel;  // seconds

    PerLevel healthPointsPerLevel;
    BuildingSpecificInfoMap buildingSpecificInfo;

    // Entry n: what must stand before the n-th building of the type. Empty entries are not counted.
    std::vector<Prerequisites> buildingPrerequisitesPerInstance;
    // Entry L: what must stand before a building may reach level L; entry 0 before any may be placed.
    std::vector<Prerequisites> buildingPrerequisitesPerLevel;

    std::vector<BuildingSpecificInfoType> infoWindowContent;  // rows of the info window
    std::optional<BuildingVisualTypeDIO> buildingVisualTypeDIO;
};

// One class of towers. Its lists go by the level of the tower that carries it.
struct TowerTypeDIO {
    int id = 0;  // TowerTypeInfo
    Prerequisites buildingPrerequisites;
    PerLevel damagePerLevel;
    PerLevel attackPeriodPerLevel;  // seconds
    PerLevel rangePerLevel;         // tiles, from the edge of the tower
    std::vector<TargetType> applicableTargets;
    BuildingSpecificInfoMap specificInfo;
    std::vector<BuildingSpecificInfoType> infoWindowContent;
    std::optional<TowerTypeVisualTypeDIO> towerTypeVisualTypeDIO;
};
