/*
 * Runs a hero who attacks with a magic sphere, throws a grenade as his own ability and can heal
 * himself. The animations set up in createActions() release both projectiles, and the
 * ParticleManager carries them to the callbacks that do the damage. A grenade starts in
 * useAbility() or useOwnAbility(); both call varnGrenade(), which begins the animation, and
 * throwGrenade() later picks the victim and frees the hero for other action.
 */
#include "battle/SeekerAI.h"

#include "base/i18n.h"
#include "battle/BattleFieldController.h"
#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/Earthquake.h"
#include "city/Emissions.h"
#include "city/MorakiNotifier.h"
#include "city/SoundPlayer.h"
#include "city/UnitKinds.h"
#include "city/ViewManager.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"

namespace {
constexpr Effect GRENADE_BLAST{"grenade_", 1, 7, 5, 2, 0xFFFFFFFF, CanvasGameRoot::LAYER_AIR};
}

void SeekerAI::createActions() {
    const UnitKind::Pictures& hitting = UnitKind::of(UnitType::SEEKER)->hitting;
    addAttack({.pictures = hitting.numbers, .durations = {hitting.duration}},
              {{6, [this] { throwSphere(); }}});
    // The animation does not loop, so after the throw at step 10 it is step 12 that puts him back
    // to "Stand".
    addAttack({.name = "varn_grenade",
               .pictures = {16, 15, 14, 13, 14, 13, 14, 13, 12, 11, 10, 9, 8},
               .durations = {6.66},
               .loop = false,
               .isSteady = true},
              {{10, [this] { throwGrenade(); }}, {12, [this] { animation->setAction("Stand"); }}});
}

void SeekerAI::throwSphere() {
    // The target can be gone by the time the animation reaches the throw, and then no sphere is
    // made.
    if (!hasTargetToHit()) return;
    const Point3 start = launchPoint(1.2);
    const auto sphere = Effects::makeProjectile(scene(), "Magic_Sphere0001", start);
    sphere->matrix->scale(0.25, 0.25);
    CanvasSprites::playLoop(*sphere, "Magic_Sphere000", 1, 4, 6);
    scene().soundManager->play(SceneSound::MAGIC_SPHERE, sphere.get());

    // The hero may have fallen when it lands; it still has his strength.
    const Point3 aim = target()->getPointToTargetRandom();
    // The aim only says where the sphere ends and the puff appears. The hit goes to the victim
    // captured at the throw, wherever it stands by then.
    ParticleManager::of(scene()).pushLinearParticle(
        sphere, start, aim, {.speed = 0.3, .trail = Trail::MAGIC},
        [&root = scene(), sphere, aim, victim = target(), hero = hold(combatant)] {
            const auto puff = Effects::PUFF_IN_THE_AIR.play(root, aim);
            victim->applyHitWithContactPoint(hero->attackPoints.value(),
                                             root.projectionCalculator->transform(aim));
            sphere->destroy();
            root.soundManager->play(SceneSound::HIT_NORMAL, puff.get());
        });
}

// --- The grenade

bool SeekerAI::useAbility(int abilityId, Point) {
    // Recovery comes before the isEnabled() test, so unlike the grenade it does not depend on it.
    if (abilityId == HeroAbilityTypeInfo::RECOVER) return recover();
    if (abilityId != HeroAbilityTypeInfo::VARN_GRENADE || !isEnabled()) return false;
    varnGrenade();
    return true;
}

double SeekerAI::ownAbilityPeriod() const {
    // Scaled by a thousand: a period of 8 in the data gives 8000.
    return abilityValue(HeroAbilityTypeInfo::VARN_GRENADE, AbilitySpecificInfoType::AUTO_DEPLOY_PERIOD) *
           1000;
}

bool SeekerAI::useOwnAbility() {
    // By himself he throws only when he has a target. A grenade asked for through useAbility()
    // needs none, as throwGrenade() looks for the nearest opponent.
    if (!target()) return false;
    varnGrenade();
    return true;
}

void SeekerAI::start() {
    // Within this class the grenade is allowed again only here and in throwGrenade(). A start in
    // the middle of the special attack may keep the throw from coming, so this makes up for it.
    // The status is read before the base start, which may change it.
    if (status == SPECIAL_ATTACK1) allowAbility(HeroAbilityTypeInfo::VARN_GRENADE, true);
    HeroAI::start();
}

// This is only the wind-up with its particles and sounds; the grenade itself is made at step 10 of
// the animation.
void SeekerAI::varnGrenade() {
    beginAbility(HeroAbilityTypeInfo::VARN_GRENADE, "varn_grenade", 60);
    const int layer = isDefending() ? CanvasGameRoot::LAYER_MAIN : CanvasGameRoot::LAYER_SHOW;
    scene().emitter->emit(Emissions::grenadeWindUp(layer), Point3(middle(), 0));
    GameSprite* body = combatant->view().exampleSprite.get();
    scene().soundManager->play(SceneSound::VARN_BLAST_PREPARE, body);
    scene().soundManager->play(SceneSound::BLAST_LAUNCH, body);
}

void SeekerAI::throwGrenade() {
    // The target may have been dealt with during the wind-up, and then the nearest opponent takes
    // its place. There may be none at all.
    const std::shared_ptr<Combatant> victim =
        target() && !isDoneWith(*target()) ? target()
                                           : BattleFieldController::getNearestOppositeCombatant(*combatant);
    clearCurtain();
    allowAbility(HeroAbilityTypeInfo::VARN_GRENADE, true);
    setTarget(nullptr);
    status = IDLE;
    // Tested only after the hero has been released: with no opponent left he still has to become
    // idle and have his grenade allowed again.
    if (!victim) return;

    const Point3 start = middle(), aim = victim->getPointToTargetMiddle();
    const auto grenade = Effects::makeProjectile(scene(), "grenade_1", start, CanvasGameRoot::LAYER_AIR);
    grenade->matrix->scale(2, 2);
    CanvasSprites::playLoop(*grenade, "grenade_", 1, 2, 5);
    const double damage =
        abilityValue(HeroAbilityTypeInfo::VARN_GRENADE, AbilitySpecificInfoType::DAMAGE_PER_LEVEL);
    ParticleManager::of(scene()).pushLinearParticle(
        grenade, start, aim, {.speed = 0.3, .trail = Trail::PURPLE_MAGIC},
        [&root = scene(), grenade, aim, victim, damage, hero = hold(combatant)] {
            // Destroyed before the check, so the grenade vanishes even when its victim is gone
            // already. In that case there is no blast, hit, quake or sound.
            grenade->destroy();
            if (victim->isDestroyed()) return;
            GRENADE_BLAST.play(root, aim);
            // The base damage was read at the throw, the hero's modifier is read on landing: 200
            // with a modifier of 1.5 hits for 300.
            victim->applyHitWithContactPoint(damage * hero->attackPoints.modifier->value,
                                             root.projectionCalculator->transform(aim));
            root.earthquake->startEarthquakeSecond(0.3);
            root.soundManager->play(SceneSound::HIT_EXPLOSIVE, hero->view().exampleSprite.get(), 1);
        });
}

// --- His health

bool SeekerAI::recover() {
    // At full health he only gets the warning. The false goes back through useAbility(), so the
    // caller can tell that nothing was used.
    if (combatant->healthPoint >= combatant->maxHealthPoint) {
        scene().notifier->notify(UINotificationEvent::SHOW_WARNING,
                                 {i18n("ui.common.warning.battle.alreadyfullhealth")});
        return false;
    }
    combatant->heal(abilityValue(HeroAbilityTypeInfo::RECOVER, AbilitySpecificInfoType::HEAL_PER_LEVEL));
    combatant->showHealing();
    scene().soundManager->play(SceneSound::RECOVER_EFFECT, combatant->view().exampleSprite.get());
    return true;
}
