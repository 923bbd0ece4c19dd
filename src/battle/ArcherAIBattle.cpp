/*
 * Lets an archer figure shoot for its building. decide() picks the target and starts or stops
 * nothing but the figure's movement; the figure's hit signal then calls throwArrow(), which
 * launches an arrow at the target_ remembered from the last decision. Damage is dealt only when
 * the arrow lands.
 */
#include "battle/ArcherAIBattle.h"

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/BuildingData.h"
#include "city/DefenceViewManager.h"
#include "city/SoundPlayer.h"

ArcherFigure* ArcherAIBattle::archer() const {
    return static_cast<DefenceViewManager*>(buildingViewManager)->archer();
}

void ArcherAIBattle::config() {
    if (initialized) return;
    // Added once only, since a handler added twice would throw two arrows for each hit.
    archer()->hit().add(this, &ArcherAIBattle::throwArrow);
    TowerAI::config();
}

void ArcherAIBattle::destroy() {
    // The figure may be missing, and a repeated destroy() must not reach for it.
    if (!isDestroyed() && archer()) archer()->hit().remove(this, &ArcherAIBattle::throwArrow);
    TowerAI::destroy();
}

void ArcherAIBattle::refreshStatus() {
    archer()->stopAttack();
}

void ArcherAIBattle::decide() {
    target_ = getTargetWithStandartMethod();
    if (target_) {
        archer()->turnTo(target_->getPointToTargetMiddle() - *sprite()->position->point);
        archer()->startAttack();
    } else if (scene().pseudoRandomGenerator.nextDouble() < 0.2) {
        archer()->setDirection(toInt32(randomLooks().next() * 6));
    }
}

void ArcherAIBattle::throwArrow() {
    // The target can die between two decisions, as target_ keeps the object but not its life.
    if (!target_ || target_->isDestroyed()) {
        target_ = nullptr;
        return archer()->stopAttack();
    }
    const bool isOnHeadquarters = ownerCombatant->data->dio->id == BuildingTypeInfo::CITY_CENTER;
    const Point hand = isOnHeadquarters ? Point{-0.3, -0.7} : Point{};
    const Point3 start(*ownerCombatant->positionMiddleIsoPoint + hand, 2.1);
    const auto arrow = Effects::makeProjectile(scene(), "arrow_projectile", start);
    scene().soundManager->play(SceneSound::ARROW_LAUNCH, arrow.get());

    // The aim is fixed at launch: the arrow flies to this point even if the victim walks on, and
    // still hits it.
    const Point3 aim = target_->getPointToTargetRandom();
    // The callback holds victim and tower until the landing, and reads the tower's attack points
    // only then.
    ParticleManager::of(scene()).pushProjectileParticle(
        arrow, start, aim, {.speed = 0.4, .degree = 0.25, .rotate = true, .trail = Trail::ARROW},
        [&root = scene(), arrow, aim, victim = target_, tower = hold(ownerCombatant)] {
            Effects::ARROW_HIT.play(root, aim);
            arrow->destroy();
            if (!victim->isDestroyed())
                victim->applyHitWithContactPoint(tower->attackPoints.value(),
                                                 root.projectionCalculator->transform(aim));
        });
}
