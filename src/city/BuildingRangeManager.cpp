#include "city/BuildingRangeManager.h"

#include <cmath>

#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "moraki/FpsSync.h"

std::shared_ptr<GameSprite> BuildingRangeManager::addCircle(GameSprite& holder, const std::string& asset,
                                                            double range, int baseSize, double ratio) {
    auto circle = CanvasSprites::add(holder, CanvasGameRoot::LAYER_AIR,
                                     {.point = {0, -baseSize * 0.5 * IsoProjection::PITCH_Y, -40},
                                      .projection = CanvasSprites::PROJECTION_OFFSET,
                                      .assetId = asset,
                                      .offset = CanvasSprites::middleOf(*holder.gameRoot, asset)});
    const double width = CanvasSprites::sizeOf(*holder.gameRoot, asset).width;
    const double projected = range * IsoProjection::PITCH_X * std::sqrt(2.0);
    auto& manager = circle->install<BuildingRangeManager>(width > 0 ? ratio * projected / width : 1);
    manager.scaleTo(0);
    return circle;
}

void BuildingRangeManager::remove() {
    shrinking_ = true;
    duration_ = time_ = 25;
    enable();
}

void BuildingRangeManager::update() {
    const double frames = scene().sync().precise;
    time_ += shrinking_ ? -frames : frames;
    if (shrinking_ && time_ <= 0) return owner()->destroy();
    if (!shrinking_ && time_ >= duration_) {
        scaleTo(1);
        return disable();
    }
    // Swings a little beyond its goal.
    const double u = time_ / duration_ - 1;
    scaleTo(u * u * (2.70158 * u + 1.70158) + 1);
}

void BuildingRangeManager::scaleTo(double factor) {
    const double scale = targetRangeFactor_ * factor;
    sprite()->matrix->setMatrix({scale, 0, 0, scale, 0, 0});
}
