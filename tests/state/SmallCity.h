/*
 * Gives the tests a small set of rules, a clock that they drive and helpers that make records as
 * the server would send them. A test class derives from SmallCity, so clock and rules are ready
 * before its own members and go after them. The rules start from smallGame and are widened in
 * rules() to what the tests count on, so a changed number there changes expected values in several
 * tests. Most tables are lists with the level as index, and entry 0 stands for level 0.
 */
#pragma once

#include "base/Clock.h"
#include "data/SmallGame.h"
#include "wire/ArmyMessages.h"
#include "wire/CityLayout.h"
#include "wire/CommonRecords.h"

// Rules with one of each kind, and a clock that stands still until a test moves it.
class SmallCity {
public:
    SmallCity() {
        // The clock is set for the whole program, so two of these must not live at once: the first
        // to go would take the clock from the other.
        useClock(&clock);
        domain.init(rules());
    }
    ~SmallCity() { useClock(nullptr); }

    DrivenClock clock;
    DomainInfo domain;

    // `Snapshot` is any of the building records of the wire.
    template <class Snapshot = wire::DefaultBuildingSnapshot>
    static Snapshot building(int instanceId, int typeId, int level) {
        Snapshot snapshot;
        snapshot.instanceId = instanceId;
        snapshot.typeId = typeId;
        snapshot.level = level;
        // The place follows from the id, so different buildings do not share one. Ids have to stay
        // small: the loader drops a trap at x 19.
        snapshot.position.edit().x = instanceId;
        snapshot.position.edit().y = -instanceId;
        return snapshot;
    }
    static wire::UnitStatsSnapshot stats(int unitId, std::initializer_list<std::pair<int, int>> levels) {
        wire::UnitStatsSnapshot snapshot;
        snapshot.unitId = unitId;
        for (const auto& [stat, level] : levels) {
            wire::TypeLevelTuple& tuple = snapshot.unitStatLevels.emplace_back();
            tuple.id = stat;
            tuple.level = level;
        }
        return snapshot;
    }

private:
    // Gives a list with one price in it, while needs gives the bare object and its callers put the
    // list around it.
    static Json gold(std::vector<int> amounts) { return {{{"type", "Gold"}, {"amounts", amounts}}}; }
    static Json needs(const char* building, int level) { return {{"building", building}, {"level", level}}; }

    static GameDataFiles rules() {
        GameDataFiles files = smallGame();
        Json& buildings = files.domain["buildings"];
        buildings[0]["resourceStorageCapacity"] = gold({0, 1000, 2000});
        buildings[0]["upgradeDurationsPerLevelInSecs"] = {0, 0, 30};
        const auto add = [&](int id, const char* name, Json more) {
            // What add brings itself wins over the same key in more, so a maxLevel passed in would
            // have no effect.
            more.update({{"id", id},
                         {"name", name},
                         {"baseSize", 1},
                         {"maxLevel", 5},
                         {"resourceCosts", gold({0, 10, 20})}});
            buildings.push_back(more);
            files.client["buildings"].push_back({{"id", id}, {"lifePerLevel", {1, 100, 200}}});
        };
        // Entry 0 is a filler: the first mine is judged by entry 1. The 5 before the last 1 shows
        // that counting ends at the first need that is not met.
        add(1, "Mine",
            {{"buildingPrerequisitesPerInstance",
              {Json::array(),
               {needs("Headquarters", 1)},
               {needs("Headquarters", 2)},
               {needs("Headquarters", 5)},
               {needs("Headquarters", 1)}}}});
        // Has no list of needs per instance, which is why this type gets no count of how many may
        // be built.
        add(2, "Warehouse", {{"resourceStorageCapacity", gold({0, 500, 700})}});
        add(7, "Tower", {{"changeClassDurations", {0, 40, 60}}});
        add(11, "StunTrap", Json::object());
        // Index 3 must be the mine, the first that add appends. If smallGame gets another
        // building, this number has to move with it.
        files.client["buildings"][3]["overlayIntervalPerLevel"] = {1000, 2000, 3000};

        files.domain["towerClasses"] = {{{"id", 1}}};
        files.client["towerClasses"] = {{{"id", 1}, {"damagePerLevel", {1, 2}}}};

        const Json stat = {
            {"maxLevel", 10}, {"upgradeCosts", gold({0, 1})}, {"upgradeDurations", {0, 5, 10, 15}}};
        const auto stats = [&](std::initializer_list<int> ids) {
            Json all = Json::array();
            for (int id : ids) {
                // Appends a copy of the pattern and then gives it its own id. The name is the id
                // as text, by which the abilities below refer to their stat.
                all.push_back(stat);
                all.back().update({{"id", id}, {"name", std::to_string(id)}});
            }
            return all;
        };
        // The tests use hero stat 1 as damage, 2 as life and 3 as starting energy.
        files.domain["heroStats"] = stats({1, 2, 3});
        files.domain["troopStats"] = stats({1});
        files.domain["spellStats"] = stats({5});
        files.domain["abilityStats"] = stats({1});
        files.client["availableHeroStats"] = {1, 2, 3};

        // Two troops that differ in id, name and picture alone: the tests give the player 102 and
        // use 101 as the one he lacks.
        for (int id : {101, 102}) {
            files.domain["troops"].push_back({{"id", id},
                                              {"name", std::to_string(id)},
                                              {"trainingCostsPerLevel", gold({0, 0, 5})},
                                              {"trainingDurationsPerLevelInSecs", {0, 0, 0, 20, 30}}});
            files.client["troops"].push_back({{"id", id},
                                              {"damagePerLevelv2", {1}},
                                              {"lifePerLevelv2", {1}},
                                              {"energyCost", 30},
                                              {"portraitVisual", "Troop" + std::to_string(id)}});
        }
        files.domain["spells"] = {{{"id", 201},
                                   {"name", "Heal"},
                                   {"minLevel", 1},
                                   {"maxLevel", 4},
                                   {"upgradeCostsPerLevel", gold({0, 0, 5})},
                                   {"upgradeDurationsPerLevelInSecs", {0, 0, 25}}}};
        // Without an energyCost, unlike the troops, so a query for the price of this spell gives
        // -1.
        files.client["spells"] = {{{"id", 201}, {"usageType", "Activated"}, {"visualAvatar", "HealAvatar"}}};
        for (const auto& [id, heroLevel] : {std::pair(301, 1), {306, 4}}) {
            files.domain["abilities"].push_back({{"id", id}, {"upgradableStatNames", {"1"}}});
            files.client["heroAbilities"].push_back(
                {{"id", id}, {"name", std::to_string(id)}, {"level", heroLevel}, {"usageType", "Activated"}});
        }
        for (int id : {1, 6}) {
            files.domain["heroes"].push_back({{"id", id}, {"name", std::to_string(id)}});
            // Names the ability that opens later first, so a query that took the first without
            // looking at its level would be noticed.
            files.client["heroes"].push_back({{"id", id},
                                              {"abilities", id == 1 ? Json{"306", "301"} : Json::array()},
                                              {"damagePerLevelv2", {1}},
                                              {"lifePerLevelv2", {1}},
                                              {"startingEnergyPerLevelv2", {1}},
                                              {"energyRegenPerLevelv2", {1}},
                                              {"portraitVisual", "Hero" + std::to_string(id)}});
        }
        // A threshold counts as soon as it is reached: a damage of 0.75 gives 2 stars and 0.5
        // gives 1.
        files.domain["starRewardCalculationDamageThresholds"] = {
            {{"starAmount", 0}, {"damageThreshold", 0}},
            {{"starAmount", 1}, {"damageThreshold", 0.5}},
            {{"starAmount", 2}, {"damageThreshold", 0.75}}};
        return files;
    }
};
