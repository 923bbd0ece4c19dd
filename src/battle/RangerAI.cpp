/*
 * Ties the release of an arrow to a step of the attack animation and leaves the damage to the
 * arrow's arrival.
 */
#include "battle/RangerAI.h"

#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/SoundPlayer.h"

void RangerAI::createActions() {
    addAttack({.pictures = {9, 10, 11, 12, 13, 14, 15, 16}, .durations = {5, 34, 3, 3, 3, 3, 3, 6}},
              {{2, [this] { throwArrow(); }}});
}

void RangerAI::throwArrow() {
    // The target can be lost between the start of the animation and this step.
    if (!hasTargetToHit()) return;
    const Point3 start = middle();
    const auto arrow = Effects::makeProjectile(scene(), "arrow_projectile", start);
    scene().soundManager->play(SceneSound::ARROW_LAUNCH, arrow.get());

    // The aim stays fixed during the flight, yet the hit goes to the victim even if it has moved
    // on.
    const Point3 aim = target()->getPointToTargetRandom();
    // Over 10 tiles a degree of 0.2 lifts the arrow to 2 half way, unless both ends average more.
    ParticleManager::of(scene()).pushProjectileParticle(
        arrow, start, aim, {.speed = 0.4, .degree = 0.2, .rotate = true, .trail = Trail::ARROW},
        [&root = scene(), arrow, aim, victim = target(), ranger = hold(combatant)] {
            // Played before the arrow is destroyed, since it takes its place from the arrow.
            const auto puff = Effects::ARROW_HIT.play(root, *arrow->position->point);
            arrow->destroy();
            if (!victim->isDestroyed())  // a ruin would raise dust
                victim->applyHitWithContactPoint(ranger->attackPoints.value(),
                                                 root.projectionCalculator->transform(aim));
            root.soundManager->play(SceneSound::HIT_NORMAL, puff.get());
        });
}
