#pragma once

#include "battle/StateEffect.h"

class GameSprite;
class SpriteFilter;

// It strikes and moves more slowly, its energy grows less, and once a second it hurts. A second curse only
// makes the first one last longer.
class ViperCurse : public StateEffect {
public:
    static constexpr ComponentKey<ViperCurse> key{"ViperCurseStateEffect"};
    struct Strength {
        double seconds = 0;
        double attackSpeed = 1, movementSpeed = 1;  // factors
        double energyRegeneretion = 0;              // less of it
        double lifeHit = 0;                         // each time
    };
    explicit ViperCurse(const Strength& strength) : strength_(strength) { startEnabled = true; }

    void stack(const StateEffect& newer) override;
    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    void begin() override;
    void finish(bool canRecover) override;

    const Strength strength_;
    std::int32_t hitTime_ = 0;  // real time of the scene's clock
    std::shared_ptr<GameSprite> sphere_;
    std::shared_ptr<SpriteFilter> body_;  // which looks green
};
