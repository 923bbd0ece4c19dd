/*
 * Makes an idle unit alternate between walks to random doors and turning on the spot. bind() sets
 * up its actions, config() puts it at a first door, and update() then picks what comes next
 * whenever nextUpdate_ is due or the unit is in the way.
 */
#include "city/HeroAIIdle.h"

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/UnitData.h"
#include "city/UnitKinds.h"

void HeroAIIdle::bind() {
    BaseUnitAI::bind();
    const int unitId = owner()->get<UnitData>()->dio.id;
    rawActions = standAndMove(unitId);
    if (const UnitKind* kind = UnitKind::of(unitId); kind && !kind->hitting.numbers.empty())
        rawActions.push_back(
            std::make_shared<Action>("Hit", kind->hitting.duration, actionFrames(kind->hitting.numbers)));
}

void HeroAIIdle::config() {
    // A repeated call must not throw the unit to another door.
    if (initialized) return;
    BaseUnitAI::config();
    sprite()->position->movePoint(randomDoorPoint(scene()));
}

void HeroAIIdle::update() {
    const bool hasToGo = isInTheWay();
    if (nextUpdate_ > gameTime() && !hasToGo) return;
    // A look now and then will do: who has no way must not wait for his arrival for ever.
    if (isWalking()) {
        nextUpdate_ = gameTime() + 250;
        return;
    }
    // By chance it does not walk twice running: after a walk the flag is cleared and this turn
    // goes to the animation. Being in the way overrides both chance and flag.
    if (hasToGo || (!std::exchange(hasWalked_, false) && randomLooks().next() < 0.3)) {
        hasWalked_ = true;
        movement->moveToPoint(Point3(randomDoorPoint(scene())));
        return;
    }
    animation->turnOneStep(randomLooks().next() < 0.5);
    // A draw of 0.5 makes it wait 2500.
    nextUpdate_ = gameTime() + toInt32(randomLooks().next() * 3000 + 1000);
}

void HeroAIIdle::clockJumped(std::int32_t, std::int32_t gameTime) {
    // nextUpdate_ is a moment, not a duration, so it has to move along with the clock or the wait
    // would change.
    nextUpdate_ = wrappingSum(nextUpdate_, gameTime);
}

bool HeroAIIdle::isWalking() const {
    const auto* walk = dynamic_cast<const UnitMovementWalk*>(movement);
    return !movement->waypoints().empty() || (walk && walk->path());
}
