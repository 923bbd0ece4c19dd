/*
 * Works as a chain of three steps with two waits between them. decide picks target_ and charges
 * the crystal, the end of that effect calls throwCurse, and the bolt's arrival calls curse, which
 * hangs a ViperCurse on the victim. After each wait the callback checks again who still stands.
 * The bolt keeps its own hold on its victim, so a later decide may change target_ while the bolt
 * flies.
 */
#include "battle/ViperAIBattle.h"

#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/DefenceViewManager.h"
#include "city/SoundPlayer.h"
#include "data/SpecificInfo.h"
#include "moraki/AnimationEffects.h"

namespace {
constexpr std::uint32_t green = 0x55FF66FF;
constexpr Effect CHARGE{"powerup", 0, 4, 5, 1, green};
constexpr Point middleOfCrystal{100, 180};  // in its picture
}  // namespace

void ViperAIBattle::config() {
    if (initialized) return;
    TowerAI::config();
    using Value = BuildingSpecificInfoType;
    // ViperCurse::finish divides 1 by the two speed factors, so neither may be 0.
    strength_ = {.seconds = value(Value::EFFECT_DURATION_PER_LEVEL),
                 .attackSpeed = value(Value::ATTACK_SPEED_REDUCTION_PER_LEVEL),
                 .movementSpeed = value(Value::MOVEMENT_SPEED_REDUCTION_PER_LEVEL),
                 .energyRegeneretion = value(Value::ENERGY_REGEN_REDUCTION_PER_LEVEL),
                 .lifeHit = ownerCombatant->attackPoints.value()};
}

// The crystal holds still while it charges.
void ViperAIBattle::decide() {
    target_ = getTargetWithStandartMethod();
    if (!target_) return;
    const auto crystal = hold(static_cast<DefenceViewManager*>(buildingViewManager)->crystal());
    if (!crystal) return throwCurse();  // the data files show none
    crystal->get<CosVerticalAnimation>()->disable();
    // The effect is placed once, from where the crystal has just stopped: a crystal at (120, 60)
    // puts it at (20, -120).
    CHARGE.play(*sprite(), Point3(*crystal->position->point - middleOfCrystal, 16),
                [tower = hold(this), crystal] {
                    if (tower->isDestroyed()) return;
                    crystal->get<CosVerticalAnimation>()->enable();
                    tower->throwCurse();
                });
}

void ViperAIBattle::throwCurse() {
    // The target may have fallen during the charge; then the charge is spent and no other target
    // is sought here.
    if (!target_ || target_->isDestroyed()) return;
    const Point3 start(middle(), 2.1);
    const auto bolt = Effects::makeProjectile(scene(), "beam0", start);
    CanvasSprites::playLoop(*bolt, "beam", 0, 3, 6);
    bolt->filter->applyFilterRGBA(green);
    scene().soundManager->play(SceneSound::CURSE_LAUNCH, bolt.get());
    ParticleManager::of(scene()).pushLinearParticle(bolt, start, target_->getPointToTargetRandom(),
                                                    {.speed = 0.8, .rotate = true},
                                                    [tower = hold(this), bolt, victim = target_] {
                                                        // The bolt goes even if its victim fell while it
                                                        // flew.
                                                        bolt->destroy();
                                                        if (!victim->isDestroyed()) tower->curse(*victim);
                                                    });
}

void ViperAIBattle::curse(const Combatant& victim) const {
    victim.stateEffectManager().addStateEffect(std::make_shared<ViperCurse>(strength_));
    scene().soundManager->play(SceneSound::CURSE_IMPACT, buildingViewManager->exampleSprite.get());
}
