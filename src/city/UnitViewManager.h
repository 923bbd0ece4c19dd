#pragma once

#include <functional>
#include <vector>

#include "city/Parts.h"
#include "city/ViewManager.h"

class UnitData;

// A unit's body, its shadow on the ground below, and its health bar.
class UnitViewManager : public ViewManager {
public:
    static constexpr Point3 foot{170, 210};  // where a unit stands in its pictures

    void show() override;
    void hide() override;
    void destroyedState() override;

    // From now on it jumps for joy.
    void cheer();

    // A mark on the ground below it, however high it flies. Its middle lies under the feet.
    std::shared_ptr<GameSprite> addUnderFeet(int layer, const char* asset);

    // The box that citizens carry.
    void showBox(bool shown);

    void bind() override;
    void config() override;

protected:
    // What moves by itself, behind the body.
    virtual void addParts() {}

private:
    void showMainAssets();
    void hideMainAssets();
    Size bodySize() const;
    void showShadow();
    void showSide();
    void hideShadow();

    UnitData* data_ = nullptr;
    std::vector<std::shared_ptr<GameSprite>> mainSprites_;
    std::shared_ptr<GameSprite> addOnGround(int layer, const char* asset, Point corner);

    std::shared_ptr<GameSprite> shadow_, light_;
    std::shared_ptr<GameSprite> plumbLine_;  // from whoever flies down to the ground
    std::shared_ptr<SpriteFilter> boxFilter_;
};

// The sixth hero stands on a flying disk that turns.
class KetheranViewManager : public UnitViewManager {
public:
    std::shared_ptr<GameSprite> propeller;

protected:
    void addParts() override;
};

// He bobs up and down in the air, and falls when he dies.
class FlightFloating : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<FlightFloating> key{"FlightFloating"};
    using Landed = std::function<void()>;

    void die(Landed landed) { landed_ = std::move(landed); }

    void config() override;
    void update() override;

private:
    void bob();

    double restZ_ = 0;
    double quarters_ = 0;  // of a cycle
    int lastRealTime_ = 0;
    Landed landed_;
};
