/*
 * Declares the stun as a state effect whose length and kind are fixed at construction, while its
 * visible parts are made when it begins.
 */
#pragma once

#include "battle/StateEffect.h"

class GameSprite;
class SoundContainer;
class SpriteFilter;

// It can neither move nor strike. By ice, it looks frozen.
class StunEffect : public StateEffect {
public:
    static constexpr ComponentKey<StunEffect> key{"StunEffectStateEffect"};
    explicit StunEffect(double milliseconds, bool byIce = false) : duration_(milliseconds), byIce_(byIce) {}

    void stack(const StateEffect& newer) override;

private:
    void begin() override;
    void finish(bool canRecover) override;
    void iceCurtain();

    const double duration_;
    const bool byIce_;
    std::shared_ptr<GameSprite> stars_;
    std::shared_ptr<SoundContainer> sound_;
    // Empty until ice strikes, be it from this stun or a stacked one.
    std::vector<std::shared_ptr<SpriteFilter>> ice_;
};
