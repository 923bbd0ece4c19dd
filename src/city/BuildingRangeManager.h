#pragma once

#include <memory>
#include <string>

#include "city/Parts.h"

// A circle on the ground that grows to a range, and later shrinks and goes.
class BuildingRangeManager : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<BuildingRangeManager> key{"BuildingRangeManager"};
    explicit BuildingRangeManager(double fullScale) : targetRangeFactor_(fullScale) {}

    // Around the middle of a building whose pictures hang under `holder`. `ratio` is for pictures with a rim.
    static std::shared_ptr<GameSprite> addCircle(GameSprite& holder, const std::string& asset, double range,
                                                 int baseSize, double ratio = 1);
    void remove();

    void update() override;

private:
    void scaleTo(double factor);

    const double targetRangeFactor_;
    bool shrinking_ = false;
    double time_ = 0, duration_ = 30;  // logical frames
};
