#pragma once

#include "data/DomainInfo.h"
#include "data/GameDataFiles.h"

// The least that loads, with one headquarters, hall of heroes and academy. Tests add what they are about.
inline GameDataFiles smallGame() {
    const auto building = [](int id, const char* name, int maxLevel) {
        return Json{{"id", id},
                    {"name", name},
                    {"baseSize", 3},
                    {"maxLevel", maxLevel},
                    {"resourceCosts", {{{"type", "Gold"}, {"amounts", {0, 0, 50}}}}}};
    };
    GameDataFiles files;
    files.domain = {
        {"resources", {{{"id", 0}, {"name", "Gold"}}}},
        {"buildings",
         {building(0, "Headquarters", 5), building(3, "HallOfHeroes", 10), building(5, "TroopAcademy", 10)}}};
    for (const char* list : {"troops", "spells", "heroes", "abilities", "towerClasses", "heroStats",
                             "troopStats", "spellStats", "abilityStats"})
        files.domain[list] = Json::array();
    files.client = {{"buildings", {{{"id", 0}}, {{"id", 3}}, {{"id", 5}}}},
                    {"preBattleDuration", 30000},
                    {"battleDuration", 180000}};
    for (const char* list : {"troops", "spells", "heroes", "heroAbilities", "towerClasses"})
        files.client[list] = Json::array();
    for (const char* list : {"filters", "filter_set", "buildings", "towers", "troops", "heroes"})
        files.visual[list] = Json::array();
    files.achievement["achievementDefinitions"] = Json::array();
    return files;
}
