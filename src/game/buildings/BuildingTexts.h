#pragma once

#include "base/i18n.h"
#include "state/BattleRecords.h"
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
inline std::string textKeyOf(const UnlockedItem& item) {
    constexpr const char* kinds[] = {"building.", "building.tower.", "spell.", "troop."};
    const int id = std::visit([](const auto* type) { return type->id; }, item.dio());
    return "domain." + (kinds[item.dio().index()] + std::to_string(id));
}

// However fast a tower shoots, windows tell what it does in a second.
inline double damagePerSecond(const TowerTypeDIO& tower, int level) {
    const double period = tower.attackPeriodPerLevel[level];
    return tower.damagePerLevel[level] / (period == 0 ? 1 : period);
}
