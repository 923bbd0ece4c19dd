/*
 * Heals the owner at a fixed period of real time and reports the new health for the guest side,
 * with a last report of zero when the part is destroyed.
 */
#include "battle/LifeRegen.h"

#include "battle/Combatant.h"
#include "city/CanvasGameRoot.h"
#include "city/MorakiNotifier.h"
#include "moraki/FpsSync.h"
#include "state/BattleEvents.h"

namespace {
constexpr std::int32_t period = 1000;
}

void LifeRegen::bind() {
    SpritePart::bind();
    ownerCombatant_ = hold(owner()->get<Combatant>());
}

void LifeRegen::start() {
    nextRegen_ = scene().sync().lastRealTime + period;
    Behavior::start();
}

void LifeRegen::update() {
    const std::int32_t now = scene().sync().lastRealTime;
    if (now <= nextRegen_) return;
    // Counted from now and not from the missed deadline, so a long pause brings one heal: due at
    // 1000 but seen at 3500, the next is due after 4500.
    nextRegen_ = now + period;
    ownerCombatant_->heal(ownerCombatant_->lifeRegeneretion);
    tell(ownerCombatant_->healthPoint);
}

void LifeRegen::destroy() {
    // Asked before the base class destroys, so that a repeated call does not report zero again.
    const bool isNews = !isBeingDestroyed();
    Behavior::destroy();
    if (isNews) tell(0);
}

void LifeRegen::tell(double health) {
    if (ownerCombatant_->realSide == SIDE_GUEST)
        scene().notifier->notify(HeroHealthChangeEvent::HEALTH_UPDATED, {health});
}
