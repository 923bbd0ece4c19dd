/*
 * Declares a timed state effect that owns its mark and its sound from begin() to finish().
 */
#pragma once

#include "battle/StateEffect.h"

class GameSprite;
class SoundContainer;

// It fights for the other side.
class PossessEffect : public StateEffect {
public:
    static constexpr ComponentKey<PossessEffect> key{"PossessEffectStateEffect"};
    explicit PossessEffect(double milliseconds) : duration_(milliseconds) {}

    void stack(const StateEffect& newer) override;

private:
    void begin() override;
    void finish(bool canRecover) override;

    // Also read by stack(), where the running effect takes over the time of the newer one.
    const double duration_;
    std::shared_ptr<GameSprite> mark_;
    std::shared_ptr<SoundContainer> sound_;
};
