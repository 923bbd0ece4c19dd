#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "game/tutorial/TutorialSteps.h"
#include "ui/layers/RootScreen.h"

// What the lessons have to know of the screen at this moment, and the things on it that they point at.
class TutorialScreen {
public:
    TutorialScreen();

    // Once the curtain has gone, if there is one now.
    void afterCurtain(const Owner& owner, std::function<void()> run) const;
    bool isCovered() const;   // by the curtain, or by something that is celebrated
    bool hasWindows() const;  // or no place for one
    bool hasBuildMenu() const;
    bool hasTowerWindow() const;
    bool isPlacingBuilding() const;
    bool hasBuildingOptions() const;

    // None: it is not there, or cannot be used at present.
    std::shared_ptr<velum::DisplayObject> find(const TutorialStep& step) const;

    // The arrow that moves with the scene, if it points at something.
    TutorialArrow* sceneArrow() const;
    // Where it points, in the scene, if that is not on the stage.
    std::optional<Point> lostArrow() const;

private:
    template <class T>
    T* hud() const {
        return root_ ? dynamic_cast<T*>(root_->uiLayer()) : nullptr;
    }
    template <class T>
    T* window() const {
        return root_ ? dynamic_cast<T*>(root_->windowLayer().topWindow()) : nullptr;
    }

    RootScreen* root_ = nullptr;
};
