#pragma once

#include <functional>

#include "battle/StateEffect.h"

class ParticleEmitter;
class SoundContainer;

// It burns until it has died, or whoever lit the fire, or until both fight on one side.
class GreekFire : public StateEffect {
public:
    static constexpr ComponentKey<GreekFire> key{"GreekFireStateEffect"};
    GreekFire(std::shared_ptr<const Combatant> litBy, double damagePerSecond, std::function<void()> burnedOut)
        : litBy_(std::move(litBy)), damage_(damagePerSecond), burnedOut_(std::move(burnedOut)) {
        startEnabled = true;
    }

    void extinguish();

    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    void begin() override;
    void finish(bool canRecover) override;

    const std::shared_ptr<const Combatant> litBy_;
    const double damage_;
    const std::function<void()> burnedOut_;
    std::int32_t hitTime_ = 0;  // game time
    std::shared_ptr<ParticleEmitter> flames_;
    std::shared_ptr<SoundContainer> sound_;
};
