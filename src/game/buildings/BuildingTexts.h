#pragma once

#include "base/i18n.h"
#include "data/SpecificInfo.h"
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
// With its level, if it has several.
inline std::string buildingCaption(const BuildingInfo& building, const BuildingTypeDIO& type) {
    const std::string name = buildingName(building);
    const bool isBeingBuilt = building.level == 0 && building.isInCity();
    return isBeingBuilt        ? i18n1("ui.window.buildinginfo.construction", name)
           : type.maxLevel > 1 ? i18n2("ui.window.buildinginfo.header", name, std::to_string(building.level))
                               : name;
}
inline std::string buildingDescription(const BuildingInfo& building) {
    return buildingText(building, ".desc");
}
inline std::string textKeyOf(const UnlockedItem& item) {
    constexpr const char* kinds[] = {"building.", "building.tower.", "spell.", "troop."};
    const int id = std::visit([](const auto* type) { return type->id; }, item.dio());
    return "domain." + (kinds[item.dio().index()] + std::to_string(id));
}

// What a wish still asks of the city. What needs no words of its own is empty.
inline std::string requirementText(const CityRules::Requirement& requirement,
                                   const std::string& buildingKey = "ui.window.store.hqlevelnotenough") {
    const std::string building = i18n("domain.building." + std::to_string(requirement.typeId) + ".name");
    const std::string level = std::to_string(requirement.level);
    switch (requirement.need) {
        case CityRules::Need::building:
            return i18n2(buildingKey, building, level);
        case CityRules::Need::playerLevel:
            return i18n1("ui.window.store.userlevelnotenough", level);
        case CityRules::Need::goldCapacity:
            return i18n1("ui.window.store.resourcecapacitynotenough", building);
        case CityRules::Need::site:
            return i18n("ui.window.store.maxinstancereached");
        case CityRules::Need::lessonsOver:
            return i18n1("ui.window.upgrade.lessons", building);
        default:
            return "";
    }
}

// However fast a tower shoots, windows tell what it does in a second. A curse hurts in each of them, until
// the next one comes.
inline double damagePerSecond(const TowerTypeDIO& tower, int level) {
    const bool curses = tower.specificInfo.find(BuildingSpecificInfoType::EFFECT_DURATION_PER_LEVEL);
    const double period = curses ? 1 : tower.attackPeriodPerLevel[level];
    return tower.damagePerLevel[level] / (period == 0 ? 1 : period);
}
