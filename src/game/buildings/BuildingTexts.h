#pragma once

#include "base/i18n.h"
#include "state/CityInfo.h"

// What a building is called and what it is for. A tower goes by its class.
inline std::string buildingText(const BuildingInfo& building, std::string_view what) {
    const std::string id = building.towerType ? "tower." + std::to_string(building.towerType->id)
                                              : std::to_string(building.buildingTypeId);
    return i18n("domain.building." + id + std::string(what));
}
inline std::string buildingName(const BuildingInfo& building) {
    return buildingText(building, ".name");
}
inline std::string buildingDescription(const BuildingInfo& building) {
    return buildingText(building, ".desc");
}
