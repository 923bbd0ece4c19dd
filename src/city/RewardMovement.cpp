/*
 * Throws reward sprites into the air and steers them to a counter on the screen. throwAll spaces
 * the throws out in time, throwOne builds a sprite and installs this component on it, and update()
 * then moves it step by step, blending the throw into a growing pull. Passing the target or fading
 * away destroys the sprite, and destroy() reports the arrival.
 */
#include "city/RewardMovement.h"

#include <cmath>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/MorakiNotifier.h"
#include "city/SoundPlayer.h"
#include "moraki/FpsSync.h"
#include "moraki/Viewport.h"

namespace {

struct Reward {
    const char* pictures;  // 1 to 12
    double scale;
    double launchLoss, speed, acceleration;  // in each pass
    Point ScreenLayout::*anchor;
    const EventType<>* arrival;
};
// The kind is the index, so the rows must stay in the order of the enum.
const Reward& rewardOf(RewardMovement::Kind kind) {
    static const Reward rewards[] = {
        {"crystal_rotation_", 1.25, 0.2, 8, 0.4, &ScreenLayout::resourceBarPoint,
         &UIAnimationEvent::RESOURCE_ANIMATED},
        {"xp_rotation_", 1, 0.2, 8, 0.4, &ScreenLayout::xpBarPoint, &UIAnimationEvent::XP_ANIMATED},
        {"crystal_rotation_", 1.25, 1.4, 12, 0.6, &ScreenLayout::resourceBarPoint,
         &UIAnimationEvent::RESOURCE_ANIMATED},
    };
    return rewards[kind];
}

constexpr double launchFrames = 60;

}  // namespace

void RewardMovement::throwAll(CanvasGameRoot& root, Kind kind, Point from, int count, double interval) {
    // The launch is drawn anew for each throw, between -5 and 5, so that the sprites spread out.
    for (int i = 0; i < count; ++i)
        root.laterInThisCity(
            i * interval, [&root, kind, from] { throwOne(root, kind, from, randomLooks().next() * 10 - 5); });
}

void RewardMovement::throwFromFallen(CanvasGameRoot& root, Point from, int maxHealthPoint) {
    // Grows much more slowly than the life does, and gives at least one: 0 life makes 0 + 1 = 1
    // crystal, 20 make 1 + 1 = 2.
    throwAll(root, CRYSTAL, from, toInt32(std::pow(maxHealthPoint / 20.0, 10 / 27.0)) + 1, 50);
}

void RewardMovement::throwOne(CanvasGameRoot& root, Kind kind, Point from, double launch) {
    const Reward& reward = rewardOf(kind);
    const std::string first = reward.pictures + std::string("1");
    auto sprite = CanvasSprites::add(root, CanvasGameRoot::LAYER_AIR,
                                     {.point = Point3(from),
                                      .projection = CanvasSprites::PROJECTION_ISO,
                                      .assetId = first,
                                      .offset = CanvasSprites::middleOf(root, first)});
    if (reward.scale != 1) sprite->matrix->scale(reward.scale, reward.scale);
    CanvasSprites::playLoop(*sprite, reward.pictures, 1, 12);
    sprite->install<RewardMovement>(kind, launch);
}

void RewardMovement::bind() {
    SpritePart::bind();
    // These two kinds are thrown sideways by the launch, so a draw of 5 becomes 15 and spreads
    // them wider.
    if (kind_ != GAINED_CRYSTAL) launch_ *= 3;
    speed_ = rewardOf(kind_).speed;
    filter_ = sprite()->filter->applyFilterAlpha(1);
}

// The counter's place on the canvas, wherever the camera is now.
Point RewardMovement::target() const {
    // The anchor is a share of the visible part: with x = 100, a width of 800 and an anchor of
    // 0.25 the target is at 300. It is worked out anew in each update because the camera may move.
    const Rect& seen = scene().viewport->rect();
    const Point anchor = scene().screenLayout.*rewardOf(kind_).anchor;
    return {seen.x + seen.width * anchor.x, seen.y + seen.height * anchor.y};
}

void RewardMovement::update() {
    const double frames = scene().sync().precise;
    // A step of zero would look like a passed target below and end the flight too early.
    if (frames <= 0) return;
    const Reward& reward = rewardOf(kind_);
    Point3& here = *sprite()->position->projected;
    const Point way = target() - here;
    const double distance = std::hypot(way.x, way.y);
    // Exactly on the target there is no direction, and the division would fail; any unit vector
    // will do.
    const Point direction = distance > 0 ? way * (1 / distance) : Point{1, 0};

    if (launch_ != 0) launch_ += launch_ > 0 ? -reward.launchLoss : reward.launchLoss;
    launchLeft_ -= frames;
    // The throw is over after 60 logical frames. From then on it fades by 0.01 in each update, so
    // it ends after some 90 of them even if it misses the counter.
    if (launchLeft_ < 0) {
        launchLeft_ = 0;
        filter_->a = alpha_ -= 0.01;
        filter_->updateFilterAllMembers();
    }

    // First it is thrown, then it is drawn to the counter.
    const double k = launchLeft_ / launchFrames;
    // k falls from 1 to 0. With 30 frames left it is 0.5: half of the throw and half of the pull.
    const Point thrown = kind_ == GAINED_CRYSTAL ? Point{12 * k, -k * launch_} : Point{k * launch_, -12 * k};
    const Point step = (direction * (speed_ * (1 - k)) + thrown) * frames;
    here.x += step.x;
    here.y += step.y;
    sprite()->invalidate();

    // Passed means that neither axis still goes the way of the last step: after (3, 4), a step of
    // (-2, -1) counts, but (-2, 1) does not, as it is only a bend. hasMoved_ keeps the first step
    // out, since last_ is still zero then.
    const bool hasPassed = hasMoved_ && last_.x * step.x <= 0 && last_.y * step.y <= 0;
    if (hasPassed || alpha_ < 0.1) {
        // Fetched before the sprite ends, so that nothing of this component is needed afterwards.
        SoundPlayer& sounds = *scene().soundManager;
        sprite()->destroy();
        sounds.play(SceneSound::HARVEST_COMPLETE);
        return;
    }
    last_ = step;
    hasMoved_ = true;
    speed_ += reward.acceleration;
}

void RewardMovement::destroy() {
    // Asked before the base class ends the component, as its state may differ afterwards. What was
    // never initialized, or is already being destroyed, reports nothing.
    const bool isNews = initialized && !isBeingDestroyed();
    Behavior::destroy();
    if (isNews) scene().notifier->notify(*rewardOf(kind_).arrival);
}
