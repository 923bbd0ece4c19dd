#pragma once

#include <map>
#include <string>

#include "data/DataEntry.h"
#include "data/VisualTypes.h"

struct VisualFilter {
    int filterType = 0;
    std::uint32_t color = 0xFFFFFFFF;
};

// The sets of colour filters by which the pictures of one type differ from level to level.
class FilterSets {
public:
    explicit FilterSets(const DataEntry& visualFile);

    // The set that a layer or unit names under "filter_set"; empty if it names none.
    const std::vector<VisualFilter>& of(const DataEntry& entry) const;

private:
    std::map<std::string, std::vector<VisualFilter>> sets_;
};

// What is wrong in a picture's description costs a line in the log, not the game.
BuildingVisualTypeDIO readBuildingVisual(const DataEntry& entry, int maxLevel, const FilterSets& filters);
TowerTypeVisualTypeDIO readTowerVisual(const DataEntry& entry, int maxLevel, const FilterSets& filters);
UnitVisualTypeDIO readTroopVisual(const DataEntry& entry, int maxLevel, const FilterSets& filters);
UnitVisualTypeDIO readHeroVisual(const DataEntry& entry, int maxLevel, const FilterSets& filters);
TerrainVisualDIO readTerrain(const DataEntry& visualFile);
