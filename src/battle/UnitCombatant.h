#pragma once

#include <functional>

#include "battle/Combatant.h"
#include "data/TypeIds.h"

class DomainInfo;
class UnitData;

// A hero or a troop.
class UnitCombatant : public Combatant {
public:
    UnitCombatant(const UnitData& unit, Side side, const DomainInfo& domain);

    const int unitId;  // UnitType
    bool isHero() const { return ::isHero(unitId); }

    // In place of the usual end. Whoever sets it calls dieAnimation() and destroys the sprite later.
    std::function<void()> differentDieScenario;
    void dieAnimation();
    void die() override;

    void stun() override;
    void recoverFromStun() override;

    Point3 getPointToTargetMiddle() const override;
    Point3 getPointToTargetRandom() const override { return getPointToTargetMiddle(); }
    void getPathFind(UnitMovement& movement, double range) const override;
    Point getPointToCenterFloorOffset() const override;

    std::string typeString() const override;
    void bind() override;

private:
    void wasHit() override;
};
