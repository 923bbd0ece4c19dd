/*
 * A volley passes through three actions that hand over to one another: HitStart, then HitContinue,
 * which throws one ball each time round, then HitEnd, which leads back to Stand. update() chooses
 * a target, starts the volley and sets the time of the next one. throwParticle() counts the rounds
 * in particleCount_ and ends the volley after three, or at once when the target is gone.
 */
#include "battle/HammerAI.h"

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "battle/BattleFieldController.h"
#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/SoundPlayer.h"

namespace {

constexpr Effect MUZZLE{"hammer_puff_", 1, 11, 4};
constexpr Effect EXPLOSION{"cannon_blast_", 1, 11, 3};

// Where the barrel ends, by direction: beside the unit's sprite, and before or behind the body.
constexpr Point3 muzzles[] = {{-240, -145, 10},  {-213, -135, 10}, {-168, -127, -10},
                              {-178, -127, -10}, {-131, -135, 10}, {-99, -145, 10}};

}  // namespace

void HammerAI::createActions() {
    addAttack({.name = "HitStart", .pictures = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, .durations = {3}},
              {{9, [this] {
                    particleCount_ = 0;
                    animation->setAction("HitContinue");
                }}});
    addAttack({.name = "HitContinue", .pictures = {11, 12, 13, 14}, .durations = {4}},
              {{3, [this] { throwParticle(); }}});
    addAttack({.name = "HitEnd", .pictures = {14, 15, 16}, .durations = {4}},
              {{2, [this] { animation->setAction("Stand"); }}});
}

// It chooses anew for each volley.
void HammerAI::update() {
    if (nextUpdate >= gameTime()) return;
    aimAt(chooseTargetToAttack());
    if (target()) {
        animation->faceTo(target()->getPointToTargetMiddle());
        animation->setAction("HitStart");
        // The pause counts from the start of the volley, so the three shots lie within it: with
        // secondsOfAttack() at 2, the next one may begin 2000 ms after this one began.
        nextUpdate = gameTime() + toInt32(1000 * combatant->secondsOfAttack());
        return;
    }
    // Without a target it looks again after a second, and about one time in five it turns at
    // random. With six directions, a roll of 0.5 gives direction 3.
    if (randomLooks().next() < 0.2)
        animation->setDirection(toInt32(randomLooks().next() * animation->directions.count));
    nextUpdate = gameTime() + 1000;
}

std::shared_ptr<Combatant> HammerAI::chooseTargetToAttack() {
    return BattleFieldController::getNearestOppositeCombatant(*combatant, combatant->range);
}

void HammerAI::throwParticle() {
    constexpr int volley = 3;
    const bool hasTarget = target() && !target()->died;
    if (hasTarget) throwBall();
    if (++particleCount_ == volley || !hasTarget) animation->setAction("HitEnd");
}

// It strikes whomever the gun aims at when it lands.
void HammerAI::throwBall() {
    MUZZLE.play(*sprite(), muzzles[animation->direction()]);
    const Point3 start = middle();
    const auto ball = Effects::makeProjectile(scene(), "hammer_cannon_ball", start);
    scene().soundManager->play(SceneSound::LIGHT_ARTILLERY, ball.get());

    const Point3 aim(target()->getPointToTargetRandom(), 0);
    ParticleManager::of(scene()).pushProjectileParticle(
        ball, start, aim, {.speed = 0.25, .degree = 0.33, .trail = Trail::CANNON},
        [&root = scene(), ball, aim, self = hold(this), hammer = hold(combatant)] {
            const auto explosion = EXPLOSION.play(root, aim);
            ball->destroy();
            // The ball flies to a point fixed at launch, yet the target is asked for only now; if
            // there is none, the ball just explodes. Each ball carries a third of attackPoints, so
            // 90 make 30 a ball.
            if (const std::shared_ptr<Combatant> victim = self->target())
                victim->applyHitWithContactPoint(hammer->attackPoints.value() / 3,
                                                 root.projectionCalculator->transform(aim));
            root.soundManager->play(SceneSound::HIT_EXPLOSIVE, explosion.get());
        });
}
