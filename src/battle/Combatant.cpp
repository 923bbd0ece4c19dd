/*
 * Keeps a fighter's life, side and visibility, and its place in the rosters where others find it.
 * bind() fetches the battle, the view and the effects, which the other methods then use unchecked.
 * A hit passes through applyHit() and ends in die() or wasHit(). Hiding or changing sides takes
 * the fighter out of its roster, and showing it puts it back.
 */
#include "battle/Combatant.h"

#include <algorithm>
#include <cmath>

#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "battle/StateEffect.h"
#include "city/CanvasGameRoot.h"
#include "city/Emissions.h"
#include "city/MorakiNotifier.h"
#include "city/ViewManager.h"
#include "state/BattleEvents.h"

void Combatant::bind() {
    SpritePart::bind();
    battle_ = hold(BattleManager::of(scene()));
    view_ = hold(owner()->get<ViewManager>());
    effects_ = hold(owner()->get<StateEffectManager>());
}

void Combatant::config() {
    BaseCombatant::config();
    if (!invisible) joinRoster();
}

void Combatant::destroy() {
    if (isDestroyed()) return;
    // battle_ is null if bind() has not run, and then there is no roster to leave.
    if (battle_) leaveRoster();
    died = true;
    BaseCombatant::destroy();
}

void Combatant::joinRoster() {
    Roster& roster = battle().bec->combatants[static_cast<std::size_t>(currentSide)];
    const auto self = hold(this);
    // The search prevents double entries, for example when show() meets a visible fighter.
    // Newcomers go to the end, which matters since rosters are searched in order.
    if (std::find(roster.begin(), roster.end(), self) == roster.end()) roster.push_back(self);
}

void Combatant::leaveRoster() {
    // Looks under currentSide, so it must run before that changes. If the fighter is not listed,
    // nothing happens.
    std::erase(battle().bec->combatants[static_cast<std::size_t>(currentSide)], hold(this));
}

const Roster& Combatant::targetCombatants() const {
    return battle().bec->combatants[static_cast<std::size_t>(targetSide())];
}

double Combatant::distanceFrom(Point point) const {
    const Point way = *positionMiddleIsoPoint - point;
    // Middle (10, 10), point (13, 14) and a half base of 1.5 give 5 - 1.5 = 3.5.
    return std::sqrt(way.x * way.x + way.y * way.y) - halfBaseSize;
}

void Combatant::applyHit(double amount) {
    if (invulnerable || isDestroyed() || battle().hasEnded()) return;
    // Armor is the share that gets through: a hit of 20 with armor 0.75 takes 15.
    healthPoint -= amount * armor;
    view().refreshHealthBarRatio();
    report(-amount * armor);
    if (healthPoint <= 0) die();
    // Asks again, because die() may have been called just above: the dead do not react to the hit.
    if (!died) wasHit();
}

void Combatant::applyHitWithContactPoint(double amount, Point) {
    applyHit(amount);
}

void Combatant::heal(double amount) {
    if (died) return;
    const double before = healthPoint;
    healthPoint = std::min(healthPoint + amount, static_cast<double>(maxHealthPoint));
    view().refreshHealthBarRatio();
    // Reports what was really gained: 95 of 100 healed by 20 ends at 100 and reports 5.
    report(healthPoint - before);
}

// Of its health, to a developer who watches.
void Combatant::report(double change) const {
    MorakiNotifier& notifier = *scene().notifier;
    if (!notifier.isWatched || change == 0) return;
    notifier.notify(BattleLogEvent::DISPLAY_BATTLE_LOG,
                    {.id = sprite()->id(),
                     .name = typeString(),
                     .healthPoint = healthPoint,
                     .amount = std::abs(change),
                     .amountChangeType = change < 0 ? BattleLogEvent::HIT : BattleLogEvent::HEAL});
}

void Combatant::showHealing() {
    const Point middle = view().centerProjectedPointOffset;
    scene().emitter->emit(Emissions::heal(), {middle.x, middle.y - view().projectedYOffsetToPlaceHolder},
                          sprite());
}

void Combatant::die() {
    if (invulnerable) return;
    battle().bec->combatantDisabled(*this);
    // Before the effects end: nobody recovers from a stun by dying.
    died = true;
    stateEffectManager().removeAllStateEffects();
    destroyedSignal.dispatch();
    // From here on, applyHit() and die() return at once, so the signal above is not sent again.
    // Setting health to 0 removes what the last hit took beyond it.
    invulnerable = true;
    healthPoint = 0;
}

void Combatant::poses() {
    // Acts only on a fighter that is on its real side, so a second call does not send it back.
    if (currentSide == realSide && !died) changeSide(targetSide());
}

void Combatant::disablePoses() {
    if (currentSide != realSide && !died) changeSide(static_cast<Side>(realSide));
}

void Combatant::changeSide(Side side) {
    // The order matters: leaving needs the old side, joining the new one.
    leaveRoster();
    currentSide = side;
    joinRoster();
    sprite()->position->refreshPosition();  // which lists it under its side
}

void Combatant::show() {
    invisible = invulnerable = false;
    joinRoster();
    view().show();
}

void Combatant::hide() {
    // config() reads invisible too, so a fighter hidden before then joins no roster until show().
    invisible = invulnerable = true;
    leaveRoster();
    view().hide();
}

void Combatant::stun() {
    view().disable();
}

void Combatant::recoverFromStun() {
    view().enable();
}
