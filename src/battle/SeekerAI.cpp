#include "battle/SeekerAI.h"

#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/SoundPlayer.h"

void SeekerAI::createActions() {
    addAttack({.pictures = {16, 15, 14, 13, 12, 11, 10, 9, 8}, .durations = {6.66}},
              {{6, [this] { throwSphere(); }}});
}

void SeekerAI::throwSphere() {
    if (!hasTargetToHit()) return;
    const Point3 start = launchPoint(1.2);
    const auto sphere = Effects::makeProjectile(*canvasRoot, "Magic_Sphere0001", start);
    sphere->matrix->scale(0.25, 0.25);
    CanvasSprites::playLoop(*sphere, "Magic_Sphere000", 1, 4, 6);
    canvasRoot->soundManager->play(SceneSound::MAGIC_SPHERE, sphere.get());

    // The hero may have fallen when it lands; it still has his strength.
    const Point3 aim = target()->getPointToTargetRandom();
    ParticleManager::of(*canvasRoot)
        .pushLinearParticle(sphere, start, aim, {.speed = 0.3, .trail = Trail::MAGIC},
                            [&root = *canvasRoot, sphere, aim, victim = target(), hero = hold(combatant)] {
                                const auto puff = Effects::PUFF_IN_THE_AIR.play(root, aim);
                                victim->applyHitWithContactPoint(hero->attackPoints.value(),
                                                                 root.projectionCalculator->transform(aim));
                                sphere->destroy();
                                root.soundManager->play(SceneSound::HIT_NORMAL, puff.get());
                            });
}
