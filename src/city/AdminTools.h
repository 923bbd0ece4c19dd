#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "base/Signal.h"
#include "city/Parts.h"

class Task;

// What a developer can do to the scene with a keyboard; the keys stand in the table of AdminTools.cpp. Only a
// developer's device has this, and it does nothing before its own key has switched it on.
class AdminTools : public ScenePart<Attribute> {
public:
    static constexpr ComponentKey<AdminTools> key{"AdminTools"};
    explicit AdminTools(int toggleKey) : toggleKey_(toggleKey) {}

    // Letters are upper-case character codes, the keypad's digits 96 to 105.
    struct Key {
        int code = 0;
        bool shift = false, control = false;
    };
    void keyPressed(const Key& pressed);
    bool areOn() const { return isOn_; }

    // A tap sends the chosen demo unit somewhere; a longer press only makes it stop.
    void mouseDown(Point ground);
    void mouseUp(Point ground, const GameSprite* building);

    // Typed on the keypad: whom a tap sends into battle, 0 for the player's choice.
    int deploymentID() const { return typed_; }

    // For whoever is looking for a fault: code to be run by the space bar and by the digits, and a sprite
    // that the arrows push about.
    Signal<> specialMethods;
    std::array<Signal<>, 10> specialMethodsNum;
    std::shared_ptr<GameSprite> selectedPositioningUnit;

private:
    struct KeyRow;
    static const KeyRow keys[];
    using Tiles = std::vector<std::shared_ptr<GameSprite>>;

    void switchMode();
    GameSprite* selectedBuilding() const;

    void hideBuilding(const Key&);
    void changeLevel(const Key&);
    void resizeBuilding(const Key&);
    void raiseDisk(const Key&);
    void showScaffolds(const Key&);

    void showWeights(const Key&);
    void watchPaths(const Key&);
    void showPath(Task& finished);
    void addPathTile(int cellId, bool isOnWay);
    void testParticles(const Key&);
    void throwParticles();

    void refillEnergy(const Key&);
    void heal(const Key&);
    void replayAtNormalSpeed(const Key&);
    void zoom(const Key&);
    void flyToCentre(const Key&);
    void changeTime(const Key&);

    void showDemoUnits(const Key&);
    void chooseDemoUnit(const Key&);
    GameSprite* demoUnit() const;
    void varnGrenade(const Key&);
    void runSpecialMethod(const Key&);
    void push(const Key&);

    const int toggleKey_;
    bool isOn_ = false;
    std::shared_ptr<SpriteFilter> hidden_;
    Tiles weights_, path_;
    bool watchesPaths_ = false, testsParticles_ = false;
    std::vector<std::weak_ptr<GameSprite>> demoUnits_;
    std::weak_ptr<GameSprite> chosen_;
    int typed_ = 0;  // the last three digits of the keypad
    std::int64_t mouseDownTime_ = 0;
};
