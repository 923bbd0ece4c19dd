/*
 * Fits the common combatant to heroes and troops: how they die, are stunned, are aimed at and are
 * reached. Its parts work on the unit's sprite and its other components, found through the owner.
 */
#include "battle/UnitCombatant.h"

#include <algorithm>

#include "base/i18n.h"
#include "battle/BattleManager.h"
#include "battle/CombatantValues.h"
#include "battle/Effects.h"
#include "battle/HealthBarWarning.h"
#include "city/BaseUnitAI.h"
#include "city/CanvasGameRoot.h"
#include "city/RewardMovement.h"
#include "city/SoundPlayer.h"
#include "city/UnitData.h"
#include "city/ViewManager.h"

UnitCombatant::UnitCombatant(const UnitData& unit, Side side, const DomainInfo& domain)
    : Combatant(side), unitId(unit.dio.id) {
    readValues(*this, unit, domain);
}

void UnitCombatant::bind() {
    Combatant::bind();
    // The pointer is shared with the sprite, so the combatant's position follows every step
    // without being updated.
    positionMiddleIsoPoint = sprite()->position->point;
}

void UnitCombatant::wasHit() {
    if (realSide == SIDE_GUEST) battle().healthBarWarning->add(*this);
}

void UnitCombatant::die() {
    if (invulnerable) return;
    Combatant::die();
    // Whoever takes over the end does so after the base class has marked the death, and the
    // animation and removal below are left to it.
    if (differentDieScenario) return differentDieScenario();
    // Must come before the sprite is destroyed, since it takes its place from there.
    dieAnimation();
    sprite()->destroy();
}

void UnitCombatant::dieAnimation() {
    // A unit below the ground gets its puff at height 0: a z of -3 becomes 0, while 4 stays 4.
    const Point3 at(*positionMiddleIsoPoint, std::max(positionMiddleIsoPoint->z, 0.0));
    const auto puff = Effects::DEATH.play(scene(), at);
    if (isHero() && realSide == SIDE_HOST) RewardMovement::throwFromFallen(scene(), at, maxHealthPoint);
    scene().soundManager->play(SceneSound::TROOP_DEATH, puff.get());
    if (!isHero()) return;
    Effects::showBlastRing(scene(), at, 3);
    scene().soundManager->play(SceneSound::KETHERAN_BLACKOUT, puff.get());
}

void UnitCombatant::stun() {
    // Parts the unit does not have are skipped. Only the mind is enabled again in
    // recoverFromStun().
    for (const ComponentId& part :
         {ComponentId(UnitMovement::key), ComponentId(BaseUnitAI::key), ComponentId(DirectedAnimation::key)})
        if (Component* found = owner()->find(part)) found->disable();
    Combatant::stun();
}

void UnitCombatant::recoverFromStun() {
    Combatant::recoverFromStun();
    // Which sets the others going when it has decided.
    if (BaseUnitAI* mind = owner()->get<BaseUnitAI>()) mind->enable();
}

Point3 UnitCombatant::getPointToTargetMiddle() const {
    const Point3& at = *positionMiddleIsoPoint;
    return {at.x, at.y, at.z + zPointIsoMiddle};
}

void UnitCombatant::getPathFind(UnitMovement& movement, double wanted) const {
    // The range counts from where it is by then.
    movement.moveToPoint(
        *positionMiddleIsoPoint,
        {.range = wanted + 1, .clearExisting = false, .generalTarget = positionMiddleIsoPoint});
}

Point UnitCombatant::getPointToCenterFloorOffset() const {
    const Point middle = view().centerProjectedPointOffset;
    return {middle.x, middle.y + view().centerProjectedPointFloorProjectionOffset};
}

std::string UnitCombatant::typeString() const {
    // A troop with the id 7 looks up "domain.troop.7.name".
    return i18n((isHero() ? "domain.hero." : "domain.troop.") + std::to_string(unitId) + ".name");
}
