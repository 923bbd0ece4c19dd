#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "city/Parts.h"

class Combatant;

// A state that somebody is in for a time or for good: stunned, possessed, cursed, burning. There is one of
// each kind at most, so each kind has a component key of its own.
//
// To add one: start it in begin(), undo it in finish(), and hand it to the victim's stateEffectManager().
class StateEffect : public SpritePart<Behavior> {
public:
    // The same befalls the victim again. The newer effect itself is dropped.
    virtual void stack(const StateEffect& newer) { static_cast<void>(newer); }

    void bind() override;
    void config() override;
    void destroy() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

    static constexpr std::int32_t never = std::numeric_limits<std::int32_t>::max();
    std::int32_t endTime = never;  // real time of the scene's clock

protected:
    StateEffect() { startEnabled = false; }

    virtual void begin() = 0;
    // Comes once, whatever ends it. Whoever has died, or goes with the battle, does not recover.
    virtual void finish(bool canRecover) = 0;

    std::int32_t now() const;
    void lastFor(double milliseconds);

    std::shared_ptr<Combatant> combatant;

private:
    bool hasBegun_ = false;
};

// All that has befallen one combatant.
class StateEffectManager : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<StateEffectManager> key{"StateEffectManager"};

    template <class Effect>
    void addStateEffect(std::shared_ptr<Effect> effect) {
        add(std::move(effect), Effect::key);
    }
    void removeStateEffect(StateEffect& effect);
    void removeAllStateEffects();

    void update() override;
    void destroy() override;

private:
    void add(std::shared_ptr<StateEffect> effect, const ComponentId& id);

    std::vector<std::shared_ptr<StateEffect>> currentStateEffects_;  // oldest first
};
