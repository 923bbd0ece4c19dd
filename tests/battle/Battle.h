/*
 * Sets up and runs a headless battle for the tests. A Setting collects the city and the army, its
 * builders chaining so that a whole city fits in one expression, and a Battle is then constructed
 * from it and driven by play or step. Buildings are addressed by the order in which they were
 * built, a unit by having come last. Unless told otherwise, settings share one set of rules, which
 * they point to without owning it.
 */
#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "battle/BuildingCombatant.h"
#include "battle/HeadlessBattle.h"
#include "battle/UnitCombatant.h"
#include "city/CanvasGameRoot.h"
#include "city/CityComponent.h"
#include "data/DomainInfo.h"
#include "data/GameContent.h"
#include "data/TypeIds.h"

// The rules of the game, read once.
inline const DomainInfo& gameRules() {
    // Made at the first call and kept until the program ends, so a Setting may hold a plain
    // pointer to it.
    static const std::unique_ptr<DomainInfo> rules = [] {
        auto read = std::make_unique<DomainInfo>();
        read->init(gameContent());
        return read;
    }();
    return *rules;
}

// A city to be built, and an army with one of each troop and spell, all of the first level.
struct Setting : BattleSetting {
    explicit Setting(int heroId = UnitType::SEEKER, const DomainInfo& domain = gameRules()) : rules(&domain) {
        HomeCityInfo& home = city.home;
        home.activeHero = std::make_shared<HeroInfo>(
            HeroInfo{.heroId = heroId, .unlocked = true, .active = true, .level = 1});
        home.heroes = {home.activeHero};
        for (const TroopTypeDIO* troop : rules->getTroops())
            home.troops.push_back(
                std::make_shared<TroopInfo>(TroopInfo{.level = 1, .troopTypeId = troop->id}));
        for (const SpellTypeDIO* spell : rules->getSpells())
            home.spells.push_back(
                std::make_shared<SpellInfo>(SpellInfo{.level = 1, .spellTypeId = spell->id}));
        attack.battleDuration = rules->getBattleDuration();
    }
    // The low corner of a building; the first one has the instance id 1.
    Setting& build(int typeId, int x, int y, int level = 1) {
        auto building = std::make_shared<BuildingInfo>();
        building->buildingTypeId = typeId;
        // Ids count up from 1 in the order of the calls, towers included: the third building gets
        // the id 3, which tests hand to Battle::building.
        building->instanceId = static_cast<int>(city.basic.buildings.size()) + 1;
        building->level = level;
        building->position = {static_cast<double>(x), static_cast<double>(y)};
        city.basic.buildings.push_back(std::move(building));
        return *this;
    }
    Setting& buildTower(int towerClass, int x, int y, int level = 1) {
        build(BuildingTypeInfo::TOWER, x, y, level);
        // Works on the building that build has just appended, so nothing may be added in between.
        city.basic.buildings.back()->towerType = rules->getTowerType(towerClass);
        return *this;
    }

    const DomainInfo* rules;
};

// A battle in the hand of a test.
struct Battle : HeadlessBattle {
    explicit Battle(const Setting& setting) : HeadlessBattle(*setting.rules, setting) {}

    void play(double seconds) {
        // Three frames last 16 + 17 + 17 = 50 ms, so 60 of them make exactly one second in whole
        // milliseconds.
        for (int frame = 0; frame < seconds * 60; ++frame) step(frame % 3 == 0 ? 16 : 17);
    }
    BattleEntityController& rosters() const { return *battle().bec; }
    CanvasGameRoot& root() const { return battle().root(); }
    BuildingCombatant& building(int instanceId) const {
        return *root().cityComponent()->building(instanceId)->get<BuildingCombatant>();
    }
    // The unit that came last.
    UnitCombatant& unit() const { return *rosters().attackingUnits.back()->get<UnitCombatant>(); }
};
