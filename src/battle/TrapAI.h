#pragma once

#include <cstdint>

#include "battle/BattleFieldController.h"
#include "battle/BuildingCombatant.h"
#include "battle/UnitCombatant.h"
#include "city/BuildingAI.h"

// A trap lies hidden until an attacker comes near. It strikes once and can be seen from then on, but nobody
// can do anything to it.
class TrapAI : public BuildingAI, public ListenerBuilding {
public:
    void config() override;

    void checkTarget(GameSprite& unit) override;
    RangeData getTowerData() const override;

protected:
    TrapAI(std::uint32_t color) : color_(color) { startEnabled = false; }

    virtual bool minds(const UnitCombatant& intruder) const = 0;
    virtual void strike(GameSprite& intruder) = 0;

    BuildingCombatant& combatant() const { return *owner()->get<BuildingCombatant>(); }
    BattleFieldController& field() const;

private:
    const std::uint32_t color_;  // of its explosion
};

// Stuns everybody around it.
class StunTrapAI : public TrapAI {
public:
    StunTrapAI() : TrapAI(0xFFFFFFFF) {}

private:
    bool minds(const UnitCombatant&) const override { return true; }
    void strike(GameSprite& intruder) override;
};

// Waits for the hero and takes of his energy.
class EnergyTrapAI : public TrapAI {
public:
    EnergyTrapAI() : TrapAI(0xD428FFFF) {}

private:
    bool minds(const UnitCombatant& intruder) const override { return intruder.isHero(); }
    void strike(GameSprite& intruder) override;
};
