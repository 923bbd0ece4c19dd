#pragma once

#include <map>
#include <memory>

#include "ui/MPSprite.h"
#include "ui/layers/FloatingTextLayer.h"
#include "ui/layers/Tooltip.h"
#include "ui/layers/TransitionLayers.h"
#include "ui/layers/TutorialLayer.h"
#include "ui/windows/WindowLayer.h"

// What fills the stage below all layers: the city, or the screen before the login.
class BaseScreen : public MPSprite {
public:
    // The player has something in hand that must not be interrupted.
    virtual bool isBusy() const { return false; }
    // Return has been pressed, and nothing lies above.
    virtual void confirm() {}
};

// A HUD. Its mediator builds it with init().
class UILayer : public MPSprite {
public:
    virtual bool isBusy() const { return false; }
    void init() {
        initLayout();
        validateLayout();
    }
    // Closes what stands open in it. False: there is nothing.
    virtual bool goBack() { return false; }
    // How far up the middle of its lower edge reaches now.
    virtual double takenBelow() const { return 0; }

    // A newcomer meets its parts one after the other. Each has a bit, by which a HUD knows them; what has
    // none is only there with everything.
    static constexpr unsigned everything = ~0u;
    void showParts(unsigned parts);
    velum::DisplayObject* hitTest(Point local, bool forTouch) override;

protected:
    virtual void initLayout() {}
    virtual unsigned partOf(const velum::DisplayObject& /*child*/) const { return 0; }
};

// The back key and Escape: they close what is on top, and ask at last whether to leave.
namespace BackEvent {
inline constexpr EventType<> PRESSED{"backPressed"};
}

// Return: it agrees to what is on top, be it a question, a celebration or the place of a new building.
namespace ConfirmEvent {
inline constexpr EventType<> PRESSED{"confirmPressed"};
}

// Everything that is shown, from the bottom up: the screen, the HUD, celebrations, windows, tooltips,
// curtains, notices, the tutorial.
class RootScreen : public MPSprite {
public:
    RootScreen();

    BaseScreen* currentScreen() const { return screen_.get(); }
    UILayer* uiLayer() const { return hud_.get(); }
    WindowLayer& windowLayer() const { return *windows_; }
    TooltipLayer& tooltipLayer() const { return *tooltips_; }
    LoadingLayer& loadingLayer() const { return *loading_; }
    BattleTransitionLayer& battleTransitionLayer() const { return *transition_; }
    FloatingTextLayer& notices() const { return *notices_; }
    TutorialLayer& tutorialLayer() const { return *tutorial_; }

    // The one before goes. The HUD only hides while the screen is the first one of the start.
    void changeScreen(std::shared_ptr<BaseScreen> screen, bool showHud = true);
    void changeHud(std::shared_ptr<UILayer> hud);

    // Directly under the windows, above what else is celebrated. There is one of each kind at the most.
    enum class Celebration { battleResult, newFeature, titleUnlocked, heroUnlocked };
    void celebrate(Celebration kind, std::shared_ptr<MPSprite> layer);
    void endCelebration(Celebration kind);
    MPSprite* celebration(Celebration kind) const;
    MPSprite* topCelebration() const;  // none if nothing is celebrated
    bool isCelebrating() const { return !celebrations_.empty(); }
    // Nothing has the player's attention, so something new may ask for it.
    bool isAtRest() const;

private:
    std::shared_ptr<BaseScreen> screen_;
    std::shared_ptr<UILayer> hud_;
    std::map<Celebration, std::shared_ptr<MPSprite>> celebrations_;
    std::shared_ptr<WindowLayer> windows_;
    std::shared_ptr<TooltipLayer> tooltips_;
    std::shared_ptr<LoadingLayer> loading_;
    std::shared_ptr<BattleTransitionLayer> transition_;
    std::shared_ptr<FloatingTextLayer> notices_;
    std::shared_ptr<TutorialLayer> tutorial_;
};
