/*
 * Fires a ball in an arc at a fixed point and hurts the target side around that point when it
 * lands. strike() takes the muzzle that fits the turret's direction, settles the aim and hands the
 * ball to the ParticleManager, whose arrival callback destroys the ball and calls burst(). Victims
 * are looked up only then, so a target that has walked on can escape and others can be caught.
 */
#include "battle/QuakeTowerAIBattle.h"

#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/SoundPlayer.h"
#include "data/SpecificInfo.h"

namespace {

constexpr Effect MUZZLE{"hammer_puff_", 1, 11, 4, 2};
constexpr Effect EXPLOSION{"cannon_blast_", 1, 11, 3, 1.3};
constexpr Effect SCORCH{"blast", 1, 5, 3, 2, 0xFFFFFFFF, CanvasGameRoot::LAYER_FLOOR};

// The end of the barrel by the turret's direction: over the ground from the tower's middle, and for the smoke
// beside its sprite.
struct Muzzle {
    Point launch;
    Point3 puff;
};
// Sixteen rows, indexed by turret->direction() without a check: the direction has to lie between 0
// and 15, and the rows have to keep the turret's order.
constexpr Muzzle muzzles[] = {
    {{0.9, 1.4}, {36, -36, 11}},     {{0.3, 1.6}, {94, -21, 11}},     {{-0.3, 1.6}, {141, 13, 11}},
    {{-0.9, 1.4}, {163, 47, 11}},    {{-1.3, 1.0}, {161, 87, 11}},    {{-1.6, 0.4}, {140, 122, -11}},
    {{-1.6, -0.4}, {101, 156, -11}}, {{-1.3, -0.9}, {32, 170, -11}},  {{-0.9, -1.3}, {-27, 170, -11}},
    {{-0.3, -1.5}, {-97, 156, -11}}, {{0.3, -1.4}, {-141, 122, -11}}, {{0.8, -1.1}, {-162, 87, 11}},
    {{1.2, -0.7}, {-156, 47, 11}},   {{1.7, -0.3}, {-134, 13, 11}},   {{1.6, 0.3}, {-91, -21, 11}},
    {{1.5, 1.0}, {-34, -36, 11}},
};

}  // namespace

void QuakeTowerAIBattle::config() {
    // A further call leaves wait alone, so that a reload under way is not cut short.
    if (initialized) return;
    TurretAIBattle::config();
    wait = 0;  // it has been loaded before
}

std::shared_ptr<Combatant> QuakeTowerAIBattle::chooseTarget() const {
    return getTargetWithMinRangeMethod(value(BuildingSpecificInfoType::MIN_RANGE_PER_LEVEL));
}

void QuakeTowerAIBattle::strike() {
    const Muzzle& muzzle = muzzles[turret->direction()];
    MUZZLE.play(*sprite(), muzzle.puff);

    const Point3 start(middle() + muzzle.launch, 1.8);
    const Point3 aim(target->getPointToTargetRandom(), 0);
    const auto ball = Effects::makeProjectile(scene(), "cannon_ball", start);
    scene().soundManager->play(SceneSound::HEAVY_ARTILLERY, ball.get());
    // With maxHeightFixed the degree is the height itself: the ball starts at 1.8, is at 1.8 half
    // way and ends at 0, over 4 tiles as over 12. The callback holds the tower, whose values
    // burst() still needs.
    ParticleManager::of(scene()).pushProjectileParticle(
        ball, start, aim, {.speed = 0.4, .degree = 1.8, .maxHeightFixed = true, .trail = Trail::CANNON},
        [tower = hold(this), ball, aim] {
            ball->destroy();
            tower->burst(aim);
        });
}

// The tower may have fallen by then.
void QuakeTowerAIBattle::burst(const Point3& at) const {
    EXPLOSION.play(scene(), at);
    const auto scorch = SCORCH.play(scene(), at);
    // Radius and attack points are read on landing and not at the shot, so a change during the
    // flight counts.
    const double radius = value(BuildingSpecificInfoType::SPLASH_DAMAGE_RADIUS_PER_LEVEL);
    hitAll(BattleManager::of(scene())->bfc->getAllCombatantEntitiesInRange(at, radius,
                                                                           ownerCombatant->targetSide()),
           ownerCombatant->attackPoints.value());
    scene().soundManager->play(SceneSound::HIT_EXPLOSIVE, scorch.get(), 1);
}
