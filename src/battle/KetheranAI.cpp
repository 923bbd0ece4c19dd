/*
 * Drives a flying hero with two weapons. His rockets loop between Hit_period, where chooseNext()
 * picks a victim and fireRocket() shoots at it, and Hit_Reload, which leads back to beginVolley().
 * His fire bomb goes from greekFire() through launchBomb() and setAlight() to a GreekFire effect
 * on the victim. greekFireActivated_ stays set all that way and bars a second throw, so whatever
 * ends the bomb or the fire has to reach greekFireFinished(), or the ability stays locked.
 */
#include "battle/KetheranAI.h"

#include <utility>

#include "base/Numbers.h"
#include "battle/BattleManager.h"
#include "battle/BattleSpellController.h"
#include "battle/Effects.h"
#include "battle/GreekFire.h"
#include "battle/ParticleManager.h"
#include "battle/StateEffect.h"
#include "city/Emissions.h"
#include "city/SoundPlayer.h"
#include "city/UnitViewManager.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "moraki/FpsSync.h"

namespace {

constexpr int volley = 4;
constexpr Effect EXPLOSION{"cannon_blast_", 1, 11, 3};
// Around the disk that carries him.
constexpr Effect IGNITION{"greek_fire_prepare_", 1, 6, 5, 3, 0xFFFFFFFF, CanvasGameRoot::LAYER_SHOW,
                          {0.5, 1.0625}};

// Turns what flies.
class Rotation : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<Rotation> key{"Rotation"};
    Rotation(double angle, double frames) : angle_(angle), frames_(frames), wait_(frames) {}

    void update() override {
        // The wait starts again from the full frames_, so whatever a slow frame took too much is
        // dropped, and one update turns the sprite once at most.
        wait_ -= scene().sync().precise;
        if (wait_ > 0) return;
        wait_ = frames_;
        sprite()->matrix->rotate(angle_);
    }

private:
    const double angle_, frames_;
    double wait_;
};

}  // namespace

void KetheranAI::createActions() {
    // The faster he shoots, the shorter each of the six reload pictures: 120 shots a minute give a
    // duration of 10, 180 give 5. At 240 nothing would be left, so the value has to stay below
    // that.
    const int shotsPerMinute = toInt32(
        abilityValue(HeroAbilityTypeInfo::MULTI_SHOT, AbilitySpecificInfoType::SHOTS_PER_MINUTE_PER_LEVEL));
    addAttack(
        {.name = "Hit_Reload", .pictures = {1, 2, 3, 4, 5, 6}, .durations = {(240 - shotsPerMinute) / 12.0}},
        {{5, [this] { beginVolley(); }}});
    addAttack({.name = "Hit_period", .pictures = {7, 8, 9, 10}, .durations = {3.75}},
              {{1, [this] { fireRocket(); }}, {3, [this] { chooseNext(); }}});
    addAttack({.name = "greek_fire",
               .pictures = {10, 11, 12, 13, 14},
               .durations = {15, 15, 6, 6, 6},
               .loop = false,
               .isSteady = true},
              {{2, [this] { launchBomb(); }}, {4, [this] {
                                                   // The throw has interrupted his attack, so he lets
                                                   // go of the target and becomes idle, free to choose
                                                   // again.
                                                   setTarget(nullptr);
                                                   animation->setAction("Stand");
                                                   status = IDLE;
                                               }}});
}

void KetheranAI::config() {
    if (initialized) return;
    combatant->differentDieScenario = [this] { fall(); };
    HeroAI::config();
}

// --- Rockets: the first of each volley for the target, the others for those around it.

void KetheranAI::startAttack() {
    // The list must be there before the volley, because its later shots walk through it, and for
    // an attacker it is filled nowhere else.
    listEnemies();
    beginVolley();
    status = ATTACKING;
}

void KetheranAI::stopAttack() {
    enemies_.clear();
    HeroAI::stopAttack();
}

void KetheranAI::listEnemies() {
    enemies_ = BattleFieldController::getAllOppositeCombatants(*combatant);
}

void KetheranAI::beginVolley() {
    shots_ = 0;
    shotTarget_ = nullptr;
    animation->setAction("Hit_period");
    chooseNext();
}

void KetheranAI::chooseNext() {
    if (shots_ == volley) return animation->setAction("Hit_Reload");
    // The hero's own target is the default, kept when takeNextEnemy() finds nobody. With target A
    // and enemies A, B and C, the four shots go to A, B, C and A.
    const std::shared_ptr<Combatant> before = std::exchange(shotTarget_, target());
    if (shots_ == 0) {
        beginRound();
    } else {
        takeNextEnemy();
    }
    // The same victim twice in a row means that the list has run out, so a new round begins. With
    // only A and B around, the fourth shot would repeat A and goes to B instead: A, B, A, B. If A
    // is alone, it gets all four.
    if (shotTarget_ == before) {
        beginRound();
        takeNextEnemy();
    }
    if (shotTarget_) animation->faceTo(shotTarget_->getPointToTargetMiddle());
    ++shots_;
}

// An attacker aims at those who were there when he began, a defender at all who are.
void KetheranAI::beginRound() {
    if (isDefending()) listEnemies();
    nextEnemy_ = 0;
}

void KetheranAI::takeNextEnemy() {
    while (nextEnemy_ < enemies_.size()) {
        const std::shared_ptr<Combatant>& enemy = enemies_[nextEnemy_++].combatant;
        // The target is passed over because chooseNext() already gives it its turn.
        if (isDoneWith(*enemy) || enemy == target()) continue;
        shotTarget_ = enemy;
        return;
    }
}

void KetheranAI::fireRocket() {
    // A shot that cannot be fired is lost but stays counted in shots_, so the volley keeps its
    // length.
    if (!hasTargetToHit() || !shotTarget_ || isDoneWith(*shotTarget_)) return;
    const Point3 start = launchPoint(sprite()->position->point->z + 1.2);
    const auto rocket = Effects::makeProjectile(scene(), "ketheran_rocket", start);
    scene().soundManager->play(SceneSound::ROCKET, rocket.get());

    const Point3 aim = shotTarget_->getPointToTargetRandom();
    ParticleManager::of(scene()).pushLinearParticle(
        rocket, start, aim, {.speed = 0.25, .rotate = true, .trail = Trail::ROCKET},
        [&root = scene(), rocket, aim, victim = shotTarget_, hero = hold(combatant)] {
            const auto explosion = EXPLOSION.play(root, aim);
            // Each rocket carries a quarter of attackPoints, 20 out of 80. It strikes the victim
            // chosen at launch, even if the hero has turned to another since.
            victim->applyHitWithContactPoint(hero->attackPoints.value() / volley,
                                             root.projectionCalculator->transform(aim));
            rocket->destroy();
            root.soundManager->play(SceneSound::HIT_EXPLOSIVE, explosion.get(), 0.5);
        });
}

// --- The fire bomb

bool KetheranAI::useAbility(int abilityId, Point at) {
    constexpr double reach = 2;  // from the tap to the edge of an enemy
    if (abilityId != HeroAbilityTypeInfo::GREEK_FIRE || !isEnabled()) return false;
    const CombatantDistance nearest =
        BattleManager::of(scene())->bfc->getNearestCombatantByCoordinate(at, combatant->targetSide());
    // greekFire() must come last, because calling it already begins the throw.
    return nearest.combatant && nearest.distance < reach && greekFire(nearest.combatant);
}

bool KetheranAI::useOwnAbility() {
    return target() && !isDoneWith(*target()) && greekFire(target());
}

bool KetheranAI::greekFire(const std::shared_ptr<Combatant>& victim) {
    // One bomb or fire at a time: the flag falls only in greekFireFinished(), for instance when
    // the fire has burned out.
    if (greekFireActivated_) return false;
    greekFireActivated_ = true;
    bombTarget_ = victim;
    targetCircle_ = BattleSpellController::showTargetCircleCombatant(*victim, 0xFFDB6A);
    beginAbility(HeroAbilityTypeInfo::GREEK_FIRE, "greek_fire", 30);
    IGNITION.play(*sprite(), Point3(combatant->getPointToCenterFloorOffset(), -1));
    GameSprite* body = combatant->view().exampleSprite.get();
    scene().soundManager->play(SceneSound::KETHERAN_BLACKOUT, body);
    scene().soundManager->play(SceneSound::KETHERAN_IGNITE, body);
    return true;
}

void KetheranAI::launchBomb() {
    // The curtain goes first, so that it also lifts when the victim is gone and no bomb flies.
    clearCurtain();
    // Emptying bombTarget_ marks the bomb as launched; start() takes one that is still set for a
    // throw that was broken off.
    const std::shared_ptr<Combatant> victim = std::exchange(bombTarget_, nullptr);
    if (!victim || isDoneWith(*victim)) return greekFireFinished();

    const Point3& here = *sprite()->position->point;
    const Point3 start(here, here.z + 0.6), aim = victim->getPointToTargetRandom();
    const auto bomb = Effects::makeProjectile(scene(), "ketheran_bomb", start);
    bomb->add<Rotation>(0.9, 3).init();
    scene().emitter->emit(Emissions::fireBombTrail(CanvasGameRoot::LAYER_MAIN), start)->follow(*bomb);
    scene().soundManager->play(SceneSound::KETHERAN_LAUNCH, bomb.get());

    const Point way = aim - start;
    // Compared as squares: a victim 4 and 3 away gives 25 and still counts as near, 4 and 4 give
    // 32 and get the high throw with the fixed height.
    const bool isFar = way.x * way.x + way.y * way.y > 5 * 5;
    ParticleManager::of(scene()).pushProjectileParticle(bomb, start, aim,
                                                        {.speed = 0.2,
                                                         .degree = isFar ? 6 : 0.6,
                                                         .maxHeightFixed = isFar,
                                                         .trail = Trail::CANNON,
                                                         .followSprite = hold(victim->sprite())},
                                                        [self = hold(this), bomb, victim] {
                                                            bomb->destroy();
                                                            // The callback holds the hero, so the object still
                                                            // exists, but he may have been destroyed while the
                                                            // bomb flew.
                                                            if (!self->isDestroyed())
                                                                self->setAlight(*victim);
                                                        });
}

void KetheranAI::setAlight(Combatant& victim) {
    // The victim may have died during the flight; then nothing burns, and the ability is free
    // again at once.
    if (isDoneWith(victim)) return greekFireFinished();
    const double damage =
        abilityValue(HeroAbilityTypeInfo::GREEK_FIRE, AbilitySpecificInfoType::DAMAGE_PER_SECOND_PER_LEVEL);
    // The fire holds its lighter's AI only weakly, so that a burning victim does not keep it
    // alive, and its callback first checks that the hero is still there.
    const auto fire =
        std::make_shared<GreekFire>(hold(combatant), damage, [self = std::weak_ptr(hold(this))] {
            if (const auto hero = self.lock(); hero && !hero->isBeingDestroyed()) hero->greekFireFinished();
        });
    greekFireCurse_ = fire;
    victim.stateEffectManager().addStateEffect(fire);
    // A fire that was not taken on has no owner and will not report its end, so the ability is
    // unlocked here.
    if (!fire->owner()) greekFireFinished();  // it burns already
}

void KetheranAI::greekFireFinished() {
    greekFireActivated_ = false;
    bombTarget_ = nullptr;
    allowAbility(HeroAbilityTypeInfo::GREEK_FIRE, true);
}

// A throw that a stun has ended will never come to its launch.
void KetheranAI::start() {
    if (bombTarget_) greekFireFinished();
    HeroAI::start();
}

// --- The end

void KetheranAI::fall() {
    movement->clearWaypoint(true);
    animation->setAction("Stand");
    if (const auto& propeller = owner()->get<KetheranViewManager>()->propeller) propeller->destroy();
    owner()->get<FlightFloating>()->die([hero = hold(combatant)] {
        hero->dieAnimation();
        hero->sprite()->destroy();
    });
    // The AI goes at once, while the body still has its fall before it. That callback therefore
    // holds the combatant and not this object.
    owner()->remove(*this);
}

void KetheranAI::destroy() {
    if (isBeingDestroyed()) return;
    const auto fire = greekFireCurse_.lock();
    // The fire goes out with the hero who lit it. That may already clear greekFireActivated_
    // through the fire's callback; the next check covers a bomb still in his hand or in the air.
    if (fire && !fire->isDestroyed()) fire->extinguish();
    if (greekFireActivated_) greekFireFinished();
    if (targetCircle_) targetCircle_->destroy();
    HeroAI::destroy();
}
