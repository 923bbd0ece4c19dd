#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/SimulationSignal.h"
#include "city/BattleParts.h"
#include "city/Parts.h"
#include "moraki/Animation.h"

class BattleManager;
class Combatant;
class StateEffectManager;
class ViewManager;

// Fighters in the order in which everybody looks through them.
using Roster = std::vector<std::shared_ptr<Combatant>>;

// A value that effects change by a factor, and back by its reciprocal. The factor is shared with whatever has
// to follow it at once, such as the speed of an animation.
struct ModifiedValue {
    double base = 0;
    std::shared_ptr<NumberContainer> modifier = std::make_shared<NumberContainer>();

    double value() const { return base * modifier->value; }
    void apply(double factor) { modifier->value *= factor; }
};

// What makes a unit or a building fight: its life, its strength and its side. Everything that a battle does
// to somebody goes through here. What does not apply, like a hit on the dead, is ignored.
//
// A combatant that has gone stays readable for whoever still aims at it: ask `died` or isDestroyed().
class Combatant : public SpritePart<BaseCombatant> {
public:
    explicit Combatant(Side side) { realSide = currentSide = side; }

    // --- Its values, by level. See CombatantValues.cpp.
    double armor = 1;              // factor of every hit
    ModifiedValue speed;           // tiles a logical frame
    double attackPeriod = 0;       // seconds, at the usual speed
    ModifiedValue attackSpeed{1};  // which the pictures follow, too
    double secondsOfAttack() const { return attackPeriod / attackSpeed.value(); }
    ModifiedValue attackPoints;
    double range = 0;  // tiles, from the middle
    double splashRange = 0;
    double secondsOfStun = 0;                             // of a trap
    double energyRegeneretion = 0, lifeRegeneretion = 0;  // a second
    int priority = 0;                                     // whom a defender shoots at first
    bool isFlying = false;
    bool attacksFlying = true;
    double zPointIsoMiddle = 1;  // how high its middle lies

    // --- Hits.
    void applyHit(double amount);
    // The same, seen at that point of the canvas.
    virtual void applyHitWithContactPoint(double amount, Point contact);
    void heal(double amount);
    void showHealing();
    virtual void die();
    SimulationSignal<> destroyedSignal;  // comes with its death, once

    // --- Sides. A possessed combatant fights for the other one.
    Side targetSide() const { return currentSide == SIDE_HOST ? SIDE_GUEST : SIDE_HOST; }
    const Roster& targetCombatants() const;
    void poses();
    void disablePoses();

    // --- Who hides can neither be hit nor found.
    virtual void show();
    virtual void hide();
    bool invisible = false;
    bool invulnerable = false;

    // --- For the effect of that name alone.
    virtual void stun();
    virtual void recoverFromStun();

    // --- Where to aim, in tiles and with a height. The second one draws from the battle's random numbers, if
    // it is a building.
    virtual Point3 getPointToTargetMiddle() const = 0;
    virtual Point3 getPointToTargetRandom() const = 0;
    // Sends a unit here, until it is near enough for that range.
    virtual void getPathFind(UnitMovement& movement, double range) const = 0;
    // From a point to its edge, over the ground. Below 0 inside of a building.
    double distanceFrom(Point point) const;
    // Where marks lie on the floor under it, beside its sprite.
    virtual Point getPointToCenterFloorOffset() const = 0;

    // Somebody has walked up to it to attack it.
    void warn(Combatant& warner) { warnSignal.dispatch(warner); }
    SimulationSignal<Combatant&> warnSignal;

    double movementSpeed() const override { return speed.value(); }
    StateEffectManager& stateEffectManager() const { return *effects_; }
    ViewManager& view() const { return *view_; }
    virtual std::string typeString() const = 0;  // its name, for developers

    void bind() override;
    void config() override;
    void destroy() override;

protected:
    virtual void wasHit() {}
    virtual void changeSide(Side side);
    BattleManager& battle() const { return *battle_; }

private:
    void report(double change) const;
    void joinRoster();
    void leaveRoster();

    std::shared_ptr<BattleManager> battle_;  // outlives all who fight in it
    std::shared_ptr<ViewManager> view_;
    std::shared_ptr<StateEffectManager> effects_;
};
