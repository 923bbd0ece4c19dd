#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Geometry.h"
#include "moraki/Component.h"
#include "moraki/SpriteFilter.h"

class GameRoot;
class GameSprite;
class GradientElement;
class Root;
class TransformElement;

// Fades the tint of any number of sprites. A sprite has one fade at a time; another one takes its place, from
// the colour that is seen at that moment.
class GradientFilterAnimation : public Behavior {
public:
    static constexpr ComponentKey<GradientFilterAnimation> key{"GradientFilterAnimation"};
    GradientFilterAnimation() { startEnabled = false; }

    // To 0xRRGGBBAA in so many logical frames. Without a filter the sprite gets a new one. A sprite that is
    // destroyed on the way never calls `done`.
    std::shared_ptr<SpriteFilter> addGradientAnimation(GameSprite& sprite, std::uint32_t targetColor,
                                                       int frameCount = 60,
                                                       std::shared_ptr<SpriteFilter> filter = nullptr,
                                                       std::function<void()> done = {});
    void update() override;
    void destroy() override;

private:
    friend class GradientElement;
    std::vector<GradientElement*> elements_;
};

// Moves the transform of any number of sprites from one matrix to another, one step in each pass.
class TransformAnimation : public Behavior {
public:
    static constexpr ComponentKey<TransformAnimation> key{"TransformAnimation"};

    // A sprite that is already on its way starts anew. It keeps its old `done` if it gets no other.
    void addTransformAnimation(GameSprite& sprite, const Matrix& initial, const Matrix& target,
                               int frameCount = 60, std::function<void()> done = {});
    void update() override;
    void destroy() override;

private:
    friend class TransformElement;
    std::vector<TransformElement*> elements_;
};

// The sprite bobs up and down.
class CosVerticalAnimation : public Behavior {
public:
    static constexpr ComponentKey<CosVerticalAnimation> key{"WarRoomShipAnimation"};

    double initialY = 0;
    double levitationInterval = 16;
    double increaseFactor = 0.1;  // read when it is configured
    double factor = 0;            // where it is, in quarters of a cycle

    void bind() override;
    void config() override;
    void update() override;

private:
    static constexpr double period = 5;  // logical frames between two steps

    GameSprite* sprite_ = nullptr;
    Root* root_ = nullptr;
    double wait_ = period;
    double multiplier_ = 0;
    std::int32_t lastRealTime_ = 0;
};
