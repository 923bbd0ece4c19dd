#pragma once

#include "city/Parts.h"

// A crystal or a coin that jumps out of where it was won and flies to its counter on the screen. Each tells
// the interface once that it has arrived, however it ends.
class RewardMovement : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<RewardMovement> key{"RewardMovement"};
    enum Kind { CRYSTAL, EXPERIENCE, GAINED_CRYSTAL };

    RewardMovement(Kind kind, double launch) : kind_(kind), launch_(launch) {}

    // One after the other, so many milliseconds apart.
    static void throwAll(CanvasGameRoot& root, Kind kind, Point from, int count, double interval);
    // The crystals that somebody of so much life leaves behind.
    static void throwFromFallen(CanvasGameRoot& root, Point from, int maxHealthPoint);
    static void throwOne(CanvasGameRoot& root, Kind kind, Point from, double launch);

    void bind() override;
    void update() override;
    void destroy() override;

private:
    Point target() const;

    const Kind kind_;
    double launch_;           // sideways, or down
    double speed_ = 0;        // towards the counter
    double launchLeft_ = 60;  // logical frames
    double alpha_ = 1;
    Point last_{};
    bool hasMoved_ = false;
    std::shared_ptr<SpriteFilter> filter_;
};
