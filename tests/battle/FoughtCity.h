/*
 * Puts a battle on a visible city scene, so that a test deploys by tapping places instead of
 * calling the battle directly. The constructor loads city and attack from the Setting and shows
 * the scene. After that, send() taps once for each place, and woundAttackers() changes those who
 * have already landed.
 */
#pragma once

#include "battle/ArmedBattleParts.h"
#include "battle/Battle.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "battle/UnitCombatant.h"
#include "city/City.h"
#include "data/TypeIds.h"

// A battle with the player's finger on the field.
struct FoughtCity : City {
    explicit FoughtCity(const Setting& setting, SceneOptions machine = {})
        : City(std::move(machine), std::make_shared<ArmedBattleParts>()) {
        state = setting.city;
        context.get<AttackInfo>() = setting.attack;
        show(CanvasMode::VISIT);
    }
    // Whatever it costs.
    void send(int id, std::initializer_list<Point> places) {
        for (const Point at : places) {
            // Refilled before each tap, so one place cannot use up the energy for the next. Ids
            // below RANGER skip this, because energyManager can still be null until the hero has
            // landed.
            if (id >= UnitType::RANGER) BattleManager::of(*root)->deployManager->energyManager->energy = 100;
            core.setDeployTargetId(id);
            tap(at);
        }
    }
    void woundAttackers() {
        for (const auto& unit : BattleManager::of(*root)->bec->attackingUnits) {
            auto& combatant = *unit->get<UnitCombatant>();
            // Set directly, not by a hit: with a maximum of 200, 80 remain.
            combatant.healthPoint = combatant.maxHealthPoint * 0.4;
        }
    }
};
