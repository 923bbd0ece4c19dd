/*
 * Adds to the standard attack how heroes choose their targets and how their abilities are staged.
 * Most of it depends on isDefending(): a defender picks by priority, chooses anew on his way and
 * uses his own ability on a timer, while an attacker prefers the rival hero close by and winds up
 * his ability before a dark curtain. What beginAbility() sets up, clearCurtain() takes down, and
 * stop() calls it too, so that a broken-off ability leaves no darkness behind.
 */
#include "battle/HeroAI.h"

#include <utility>

#include "base/Numbers.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/MorakiNotifier.h"
#include "city/UnitData.h"
#include "data/DomainInfo.h"
#include "moraki/AnimationEffects.h"
#include "state/BattleEvents.h"

void HeroAI::start() {
    StandardAttackAI::start();
    nextOwnAbility_ = toInt32(gameTime() + ownAbilityPeriod());
}

// A stun ends what he was winding up, and whoever leaves takes his curtain along.
void HeroAI::stop() {
    clearCurtain();
    StandardAttackAI::stop();
}

void HeroAI::update() {
    StandardAttackAI::update();
    if (!isDefending() || nextOwnAbility_ >= gameTime()) return;
    nextOwnAbility_ = toInt32(gameTime() + (useOwnAbility() ? ownAbilityPeriod() : 1000));
}

// --- Whom he attacks

std::shared_ptr<Combatant> HeroAI::chooseTargetToAttack() {
    if (isDefending()) {
        const auto important = BattleFieldController::getNearestOppositeCombatantByPriority(
            *combatant, {.range = combatant->range});
        return important ? important : StandardAttackAI::chooseTargetToAttack();
    }
    constexpr double nearSquare = 50;
    const std::shared_ptr<Combatant>& rival = BattleManager::of(scene())->bec->defendingHeroCombatant;
    if (rival && !isDoneWith(*rival)) {
        const Point way = *rival->positionMiddleIsoPoint - *sprite()->position->point;
        // Both sides are squares, so near means within about 7.07. A rival 5 and 4 away gives 41
        // and is chosen; 6 and 4 give 52, and the standard choice applies.
        if (way.x * way.x + way.y * way.y < nearSquare) return rival;
    }
    return StandardAttackAI::chooseTargetToAttack();
}

bool HeroAI::moveToTarget() {
    if (isDefending()) {
        const std::shared_ptr<Combatant> best = chooseTargetToAttack();
        if (!best) {
            stopAttack();
            return false;
        }
        // Only a change of target starts the way afresh; the same choice again leaves the status
        // alone.
        if (best != target()) {
            setTarget(best);
            status = ON_TARGET_WAY;
        }
    }
    return StandardAttackAI::moveToTarget();
}

void HeroAI::reachedToTarget(GameSprite& self) {
    StandardAttackAI::reachedToTarget(self);
    const std::shared_ptr<Combatant> reached = target();
    if (isDefending() && reached && !reached->died) reached->warn(*combatant);
}

void HeroAI::warn(Combatant& warner) {
    // A warning that comes while he winds up an ability is dropped, not kept for later.
    if (status != SPECIAL_ATTACK1) StandardAttackAI::warn(warner);
}

// --- Abilities

double HeroAI::abilityValue(int abilityId, AbilitySpecificInfoType kind) const {
    const auto& levels = owner()->get<UnitData>()->abilityStatLevels;
    const auto found = levels.find(abilityId);
    // The level is looked up by ability and then by kind, so two values of one ability can stand
    // at different levels. An ability without an entry counts as level 0.
    const int level = found == levels.end() ? 0 : found->second[static_cast<int>(kind)];
    return scene().domainInfo->heroAbilityValues(abilityId)[kind][level];
}

void HeroAI::allowAbility(int abilityId, bool allowed) const {
    if (!isDefending()) scene().notifier->notify(BattleUIButtonEvent::TOGGLE, {abilityId, allowed});
}

void HeroAI::beginAbility(int abilityId, const char* action, int fadeFrames) {
    movement->clearWaypoint(true);
    status = SPECIAL_ATTACK1;
    animation->setAction(action);
    allowAbility(abilityId, false);
    // A defender's ability leaves the screen bright, and a curtain that still hangs is not
    // doubled.
    if (isDefending() || curtain_) return;
    curtain_ = CanvasSprites::add(scene(), CanvasGameRoot::LAYER_AIR,
                                  {.point = {0, 0, -10000}, .assetId = "tile", .offset = {1, 1}});
    curtain_->matrix->scale(100, 100);
    darkness_ = curtain_->filter->applyFilterRGBA(0);
    scene().gradientFilterAnimation->addGradientAnimation(*curtain_, 0x000000FF, fadeFrames, darkness_);
    // The curtain lies in LAYER_AIR, so he moves to another layer to stay out of the dark;
    // clearCurtain() must bring him back.
    MorakiUtils::changeLayer(*sprite(), CanvasGameRoot::LAYER_SHOW);
}

void HeroAI::clearCurtain() {
    if (!curtain_) return;
    // Emptying the member first makes a second call harmless and lets a new curtain go up while
    // this one still fades. The callback keeps the old one alive until then.
    const auto curtain = std::exchange(curtain_, nullptr);
    if (!sprite()->isBeingDestroyed()) MorakiUtils::returnToOwnLayers(*sprite());
    if (isBeingDestroyed()) return curtain->destroy();
    scene().gradientFilterAnimation->addGradientAnimation(*curtain, 0, 10, darkness_,
                                                          [curtain] { curtain->destroy(); });
}

Point3 HeroAI::launchPoint(double height) const {
    // One offset for each of eight directions, so direction() must lie between 0 and 7. At the
    // point 10, 20, direction 0 gives 10.8, 21.1.
    constexpr Point offsets[] = {{0.8, 1.1}, {1.3, 0.2},  {1, -0.3},   {0.5, -0.3},
                                 {0.1, 0},   {-0.3, 0.5}, {-0.1, 1.1}, {0.3, 1.2}};
    return Point3(*sprite()->position->point + offsets[animation->direction()], height);
}
