/*
 * Splits a tower's attack in two: decide() picks a target and starts the turn, and the head's
 * finished signal leads to turned(), which strikes.
 */
#include "battle/TurretAIBattle.h"

#include <cassert>

#include "base/Numbers.h"
#include "city/CanvasGameRoot.h"

void TurretAIBattle::config() {
    if (initialized) return;
    turret = hold(owner()->get<TurretAnimation>());
    assert(turret && "TowerTypeInfo::hasTurningHead() must know the class");
    turret->turnFinished.add(this, &TurretAIBattle::turned);
    TowerAI::config();
}

void TurretAIBattle::destroy() {
    // The turret is still null if the tower goes before config() has run.
    if (turret) turret->turnFinished.remove(this, &TurretAIBattle::turned);
    TowerAI::destroy();
}

int TurretAIBattle::directionOf(const Combatant& whom) const {
    return TurretAnimation::directionOf(*whom.positionMiddleIsoPoint - middle());
}

bool TurretAIBattle::looksAt(const Combatant& whom) const {
    return turret->direction() == directionOf(whom);
}

void TurretAIBattle::decide() {
    // Replaces what update() has just added, so frames overrun are not carried over.
    wait = periodInFrames();
    target = chooseTarget();
    PseudoRandomNumberGenerator& random = scene().pseudoRandomGenerator;
    if (target)
        turret->changeDirection(directionOf(*target));
    else if (random.nextDouble() < 0.2)
        turret->changeDirection(toInt32(random.nextDouble() * turret->sideCount()));
}

void TurretAIBattle::turned() {
    // The target may have fallen during the turn. A random look about also ends here without one.
    if (target && target->isDestroyed()) target = nullptr;
    if (!target) return targetLost();
    wait = periodInFrames();
    strike();
}
