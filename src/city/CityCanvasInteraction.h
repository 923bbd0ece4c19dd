#pragma once

#include "city/BuildingInteractive.h"
#include "city/Parts.h"

class BaseInteract;

// What the player's fingers do in the scene. There is one at a time, for the kind of city on the screen. This
// one only moves the camera, as in a replay.
class VarnCanvasInteraction : public ScenePart<Component> {
public:
    static constexpr ComponentKey<VarnCanvasInteraction> key{"VarnCanvasInteraction"};

    virtual void unselectBuilding() {}

    void bind() override;

protected:
    virtual void onInteractDown();
    virtual void onMoveDrag();
    virtual void onInteractUp() {}

    void start() override;
    void stop() override;

    Point groundUnderFinger() const;

    BaseInteract* userInteract = nullptr;
    bool moveProcess = false;   // this press has become a drag
    bool pinchProcess = false;  // a second finger came, and both have zoomed

private:
    void stopGliding();
    void dragged();
    void pinched() { pinchProcess = true; }
};

// A tap sends someone into battle.
class CombatCanvasInteraction : public VarnCanvasInteraction {
protected:
    void onInteractUp() override;
};

// The player's own city: a tap selects a building, and the selected one can be moved. A new building that is
// being placed stays selected until it is built or given up.
class CityCanvasInteraction : public VarnCanvasInteraction {
public:
    void unselectBuilding() override;

    GameSprite* grabbedBuilding() const { return grabbed_.get(); }  // the selected one
    // Selects another one, or none. While a new building is placed, it does nothing.
    void updateGrabbedBuilding(GameSprite* building, bool isSilhouette = false, bool isCanvasCall = false);

    void startBuildMode(GameSprite& silhouette);
    void stopBuildMode();

protected:
    void onInteractDown() override;
    void onMoveDrag() override;
    void onInteractUp() override;

private:
    GameSprite* buildingUnderFinger() const;
    BuildingInteractive* interactive() const;
    void tapped();
    void showAboveItsButtons();

    std::shared_ptr<GameSprite> grabbed_;
    bool panProcess_ = false;  // this press moves the camera, not the building
    bool buildMode_ = false;
};
