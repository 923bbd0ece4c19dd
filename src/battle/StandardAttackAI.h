#pragma once

#include <initializer_list>
#include <memory>
#include <vector>

#include "battle/Combatant.h"
#include "battle/UnitCombatant.h"
#include "city/BaseUnitAI.h"

class UnitMovementWalk;

// The mind of everybody who attacks: chooses the nearest enemy, goes there, strikes until it has fallen, and
// turns on whoever attacks. It decides once a second, and at once when it arrives.
//
// A unit of one's own derives from it. createActions() adds to the body what the unit can do and hangs its
// blows on the frames of these actions.
class StandardAttackAI : public BaseUnitAI {
public:
    void bind() override;
    void config() override;
    void update() override;

    const std::shared_ptr<Combatant>& target() const { return target_; }

protected:
    enum Status {
        IDLE,
        ON_TARGET_WAY,
        ATTACKING,
        ON_TARGET,
        SPECIAL_ATTACK1 = 5,  // nothing is decided until it is over
    };
    Status status = IDLE;

    // "Stand" and "Move" are there already.
    virtual void createActions() {}
    struct Attack {
        const char* name = "Hit";
        std::vector<int> pictures = {};
        std::vector<double> durations = {};  // logical frames, for each picture or one for all
        bool loop = true;
        bool isSteady = false;  // else it follows the combatant's attack speed
    };
    // `strikes` tells what happens when a frame is entered,
    // by its place in the action, counted from 0.
    struct Strike {
        std::size_t frame;
        std::function<void()> act;
    };
    void addAttack(const Attack& attack, std::initializer_list<Strike> strikes);

    virtual std::shared_ptr<Combatant> chooseTargetToAttack();
    virtual void setTarget(std::shared_ptr<Combatant> target);
    virtual bool isDoneWith(const Combatant& target) const;
    virtual bool moveToTarget();  // false: near enough
    virtual void findWayTo(const Combatant& whom);
    virtual void startAttack();
    virtual void keepAttacking() {}  // at each decision
    virtual void stopAttack();
    virtual void reachedToTarget(GameSprite& self);
    virtual void warn(Combatant& warner);

    // For blows: whether there is still somebody to hit. If not, the unit stops.
    bool hasTargetToHit();
    // For what flies off: the middle of the body.
    Point3 middle() const { return combatant->getPointToTargetMiddle(); }
    void walkTo(const Combatant& whom);
    // The new target, of which nothing is seen.
    void aimAt(std::shared_ptr<Combatant> target);

    void start() override;  // also after a stun

    UnitCombatant* combatant = nullptr;
    int nextUpdate = 0;  // game time

private:
    void turnIdly();

    std::shared_ptr<Combatant> target_;
    bool hasAsked_ = false;  // for a way to the target,
    Point askedFor_;         // as it stood then
    UnitMovementWalk* walk_ = nullptr;
    int waitAnimationWait_ = 0;
};
