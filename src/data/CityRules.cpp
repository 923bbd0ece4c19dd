#include "data/CityRules.h"

#include <algorithm>

#include "data/DomainInfo.h"
#include "data/TypeIds.h"

bool CityRules::meets(const City& city, const Prerequisites& prerequisites) {
    return std::ranges::all_of(prerequisites, [&](const PrerequisiteDIO& needed) {
        return std::ranges::any_of(city, [&](const Building& building) {
            return building.typeId == needed.id && building.level >= needed.level;
        });
    });
}

// Each list that holds something allows one building. Those that stand have used theirs.
int CityRules::allowedInstances(const City& city, const BuildingTypeDIO& type) {
    auto unclaimed = std::ranges::count(city, type.id, &Building::typeId);
    const auto& perLevel = type.buildingPrerequisitesPerLevel;
    const bool mayBePlaced = perLevel.empty() || meets(city, perLevel.front());
    int allowed = 0;
    for (const Prerequisites& entry : type.buildingPrerequisitesPerInstance) {
        if (entry.empty()) continue;
        if (unclaimed-- <= 0 && !(mayBePlaced && meets(city, entry))) break;
        ++allowed;
    }
    return allowed;
}

double CityRules::goldCapacity(const City& city, const DomainInfo& rules) {
    double capacity = 0;
    for (const Building& building : city) {
        if (building.typeId != BuildingTypeInfo::CITY_CENTER &&
            building.typeId != BuildingTypeInfo::STOCKPILE)
            continue;
        if (const BuildingTypeDIO* type = rules.getBuilding(building.typeId))
            capacity += type->buildingSpecificInfo[BuildingSpecificInfoType::RESOURCE_STORAGE_CAPACITIES]
                                                  [building.level];
    }
    return capacity;
}
