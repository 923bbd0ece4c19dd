/*
 * Runs the life of timed states on a combatant. The manager adds an effect as a component of the
 * victim or, if that kind is there already, passes the new one to stack(). config() leads to
 * begin(), and destroy() to finish(). The manager's update() removes whatever has run out by the
 * scene's real time.
 */
#include "battle/StateEffect.h"

#include <algorithm>
#include <utility>

#include "base/Numbers.h"
#include "battle/Combatant.h"
#include "city/CanvasGameRoot.h"
#include "moraki/FpsSync.h"

void StateEffect::bind() {
    SpritePart::bind();
    combatant = hold(owner()->get<Combatant>());
}

void StateEffect::config() {
    if (initialized) return;
    // Set before begin(), so that an effect destroyed from then on is also finished, while one
    // that was never configured is not.
    hasBegun_ = true;
    begin();
    Behavior::config();
}

void StateEffect::destroy() {
    const bool ownerGoes = !owner() || owner()->isBeingDestroyed();
    // The exchange lets finish() run once even if destroy() comes again.
    if (std::exchange(hasBegun_, false)) finish(!combatant->died && !ownerGoes);
    Behavior::destroy();
}

void StateEffect::clockJumped(std::int32_t realTime, std::int32_t) {
    // An endless effect must not be shifted: adding to the largest value would wrap to a negative
    // time, and the effect would end at once.
    if (endTime != never) endTime = wrappingSum(endTime, realTime);
}

std::int32_t StateEffect::now() const {
    return scene().sync().lastRealTime;
}

void StateEffect::lastFor(double milliseconds) {
    endTime = toInt32(now() + milliseconds);
}

void StateEffectManager::add(std::shared_ptr<StateEffect> effect, const ComponentId& id) {
    // The cast holds because the id is the key of the effect's own kind.
    if (Component* present = owner()->find(id)) return static_cast<StateEffect*>(present)->stack(*effect);
    currentStateEffects_.push_back(effect);
    owner()->add(effect, id).init();
}

void StateEffectManager::removeStateEffect(StateEffect& effect) {
    const auto found = std::find(currentStateEffects_.begin(), currentStateEffects_.end(), hold(&effect));
    if (found == currentStateEffects_.end()) return;
    // Taken off the list first, so that a nested call for the same effect finds nothing and
    // returns.
    currentStateEffects_.erase(found);
    owner()->remove(effect);
}

void StateEffectManager::removeAllStateEffects() {
    while (!currentStateEffects_.empty()) removeStateEffect(*hold(currentStateEffects_.front().get()));
}

void StateEffectManager::update() {
    const std::int32_t now = scene().sync().lastRealTime;
    for (std::size_t i = currentStateEffects_.size(); i-- > 0;) {
        if (i >= currentStateEffects_.size()) continue;  // one took others with it
        // Holds the effect while it is removed from both the list and its owner. One whose end
        // equals the present time stays until a later update.
        const std::shared_ptr<StateEffect> effect = currentStateEffects_[i];
        if (effect->endTime < now) removeStateEffect(*effect);
    }
}

// They end with their victim by themselves, but hold it as long as they are held.
void StateEffectManager::destroy() {
    currentStateEffects_.clear();
    Behavior::destroy();
}
