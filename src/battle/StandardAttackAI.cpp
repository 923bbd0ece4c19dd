/*
 * Drives an attacking unit as a small state machine around one target. update() picks a target,
 * sends the unit off and waits; the movement's finished signal calls reachedToTarget(), which sets
 * ON_TARGET, and the following decision opens the attack. Blows do not come from update() but from
 * signals that addAttack() hangs on animation frames. A target that has died or changed to the
 * unit's own side is dropped through stopAttack(). The status, the target and the point last asked
 * for must stay in step, so they are changed through aimAt(), walkTo() and the like.
 */
#include "battle/StandardAttackAI.h"

#include <algorithm>
#include <cassert>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "battle/BattleFieldController.h"
#include "battle/BuildingCombatant.h"
#include "battle/UnitCombatant.h"
#include "city/BuildingViewManager.h"
#include "city/CanvasGameRoot.h"
#include "city/UnitData.h"
#include "moraki/TaskQueue.h"

// The order matters: addAttack(), which createActions() may call, reads the combatant's attack
// speed and appends to rawActions, so both must be there before it. walk_ stays null for a unit
// that moves in another way, and the checks for a path still being sought are then skipped.
void StandardAttackAI::bind() {
    BaseUnitAI::bind();
    combatant = owner()->get<UnitCombatant>();
    walk_ = dynamic_cast<UnitMovementWalk*>(movement);
    rawActions = standAndMove(owner()->get<UnitData>()->dio.id, combatant->speed.modifier);
    createActions();
}

void StandardAttackAI::config() {
    // A second call must not add the warn listener again.
    if (initialized) return;
    combatant->warnSignal.add(this, &StandardAttackAI::warn);
    BaseUnitAI::config();
}

void StandardAttackAI::start() {
    setTarget(nullptr);
    status = IDLE;
    BaseUnitAI::start();
}

void StandardAttackAI::addAttack(const Attack& attack, std::initializer_list<Strike> strikes) {
    assert(!attack.pictures.empty() && !attack.durations.empty() &&
           "an attack needs pictures; whoever also strikes at home has them in UnitKinds.cpp");
    std::vector<double> durations = attack.durations;
    // One duration serves every picture: {4} with three pictures becomes {4, 4, 4}. A list that is
    // too short is filled with its first value, not its last, so {5, 3} with four pictures becomes
    // {5, 3, 5, 5}.
    durations.resize(attack.pictures.size(), durations.front());
    auto action = std::make_shared<Action>(
        attack.name, 0, actionFrames(attack.pictures),
        Action::Options{.loop = attack.loop,
                        .frameDurations = std::move(durations),
                        .modifier = attack.isSteady ? nullptr : combatant->attackSpeed.modifier});
    // Each strike brings a signal of its own, so two strikes on the same frame do not add up: the
    // later replaces the earlier.
    for (const Strike& strike : strikes) {
        auto entered = std::make_shared<SimulationSignal<>>();
        entered->add(this, strike.act);
        action->frames.at(strike.frame).action = std::move(entered);
    }
    rawActions.push_back(std::move(action));
}

// --- Decisions

void StandardAttackAI::update() {
    if (status == SPECIAL_ATTACK1 || nextUpdate >= gameTime()) return;
    // stopAttack() clears the target, so the branch for no target below looks for a new one in the
    // same decision.
    if (target_ && isDoneWith(*target_)) stopAttack();

    if (target_) {
        if (!moveToTarget() && target_) {
            if (status == ON_TARGET)
                startAttack();
            else if (status == ATTACKING)
                keepAttacking();
        }
    } else {
        // The status is set before moveToTarget(), which would otherwise take the unit for one
        // already in place and might skip the way.
        setTarget(chooseTargetToAttack());
        status = target_ ? ON_TARGET_WAY : IDLE;
        target_ ? static_cast<void>(moveToTarget()) : turnIdly();
    }
    nextUpdate = gameTime() + 1000;
}

std::shared_ptr<Combatant> StandardAttackAI::chooseTargetToAttack() {
    return BattleFieldController::getNearestOppositeCombatant(*combatant);
}

bool StandardAttackAI::isDoneWith(const Combatant& target) const {
    return target.died || target.currentSide == combatant->currentSide;
}

void StandardAttackAI::aimAt(std::shared_ptr<Combatant> target) {
    // Forgetting the earlier request makes the next moveToTarget() ask for a way even if the new
    // target stands on the very same point.
    target_ = std::move(target);
    hasAsked_ = false;
}

void StandardAttackAI::setTarget(std::shared_ptr<Combatant> target) {
    aimAt(std::move(target));
    if (auto* building = dynamic_cast<BuildingCombatant*>(target_.get()))
        building->buildingView().getTargeted();
}

void StandardAttackAI::turnIdly() {
    // Drawing 2 lets two idle decisions pass and turns the unit at the third.
    if (--waitAnimationWait_ >= 0) return;
    animation->turnOneStep(randomLooks().next() < 0.5);
    waitAnimationWait_ = toInt32(randomLooks().next() * 3);
}

// --- The way

bool StandardAttackAI::moveToTarget() {
    const Point there = target_->getPointToTargetMiddle();
    // The way asked for still leads to the right point, so false also comes back while the unit is
    // walking there.
    if (hasAsked_ && askedFor_ == there) return false;
    const Point way = there - *sprite()->position->point;
    const bool isThere = status == ON_TARGET || status == ATTACKING;
    const double range = combatant->range;
    // Compares squares on the ground. With range 5, an offset of (3, 3) gives 25 > 18 and the unit
    // stays, while (3, 4) gives 25 > 25 and it walks. This counts only for a unit already in
    // place; one on its way follows a target that has moved.
    if (range > 0 && isThere && range * range > way.x * way.x + way.y * way.y) return false;
    askedFor_ = there;
    walkTo(*target_);
    // Set after walkTo(), because findWayTo() reads it to tell the first way to a target from a
    // later one.
    hasAsked_ = true;
    return true;
}

void StandardAttackAI::walkTo(const Combatant& whom) {
    // A search still queued for the old way would be of no use now. The listener below is added
    // only if absent, since a unit may be sent off again before it has arrived.
    if (walk_ && walk_->path()) scene().taskQueue->removeTask(walk_->path());
    findWayTo(whom);
    if (!movement->movementFinished.has(this, &StandardAttackAI::reachedToTarget))
        movement->movementFinished.addOnce(this, &StandardAttackAI::reachedToTarget);
    status = ON_TARGET_WAY;
}

void StandardAttackAI::findWayTo(const Combatant& whom) {
    // Who has moved on will do so again: the blows need some room.
    constexpr double room = 2;
    // With range 5 the first way ends 5 from the target and later ones 3. With range 1 the result
    // is held at 0.
    whom.getPathFind(*movement, hasAsked_ ? std::max(combatant->range - room, 0.0) : combatant->range);
}

void StandardAttackAI::reachedToTarget(GameSprite&) {
    status = ON_TARGET;
    // Brings the next decision forward instead of leaving the rest of the second to pass.
    nextUpdate = gameTime();
}

void StandardAttackAI::warn(Combatant& warner) {
    // A stunned unit is disabled and ignores the warning. Otherwise the warner replaces even a
    // living target.
    if (!isEnabled() || (warner.isFlying && !combatant->attacksFlying)) return;
    setTarget(hold(&warner));
    status = ON_TARGET_WAY;
    moveToTarget();
}

// --- The attack

void StandardAttackAI::startAttack() {
    animation->setAction("Hit");
    animation->faceTo(target_->getPointToTargetMiddle());
    status = ATTACKING;
}

void StandardAttackAI::stopAttack() {
    setTarget(nullptr);
    // Read before any action is set, since it decides how to end: a continued attack plays its
    // "HitEnd", a unit still under way gives up its waypoints, and all else goes back to "Stand".
    const std::string_view action = animation->actionName();
    const bool isOnTheWay = (walk_ && walk_->path()) || !movement->waypoints().empty();
    if (action == "HitContinue")
        animation->setAction("HitEnd");
    else if (action != "Hit" && isOnTheWay)
        movement->clearWaypoint(true);
    else
        animation->setAction("Stand");
    status = IDLE;
}

// A blow falls between decisions, when the target may already be gone, so actions ask here before
// they strike.
bool StandardAttackAI::hasTargetToHit() {
    if (target_ && !target_->isDestroyed()) return true;
    stopAttack();
    return false;
}
