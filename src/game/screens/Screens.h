#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "context/Mediator.h"
#include "game/hud/SceneOverlay.h"
#include "state/GlobalInfo.h"
#include "ui/layers/RootScreen.h"
#include "wire/BattleMessages.h"

struct AttackInfo;
class BattleReportManager;
class BattleRequests;
class CoreManager;
class GameRootHolder;
class NewFeatureUnlockedManager;
struct TutorialLimits;
struct UserInfo;
class VarnAtlasManager;

// Shows the city, a battle or a replay: the scene itself is drawn below, this holds what lies over it in the
// scene's own space.
class CityScreen : public BaseScreen {
public:
    // Moves and grows with the camera.
    SceneOverlay& overlay() const { return *overlay_; }
    CityScreen() : overlay_(add<SceneOverlay>()) {}
    bool isBusy() const override { return overlay_->panel(); }  // a building is being placed
    void confirm() override {
        if (overlay_->panel()) overlay_->panel()->okButton->press();
    }

private:
    std::shared_ptr<SceneOverlay> overlay_;
};

class CityScreenMediator : public Mediator<CityScreen> {
public:
    using Mediator::Mediator;
    void start() override;
    void end() override;

private:
    Needs<CoreManager> scene{this};
    Needs<GameRootHolder> root{this};
};

// What a celebration looks like, brought by the room that has it.
struct Celebrations {
    using Layer = std::shared_ptr<MPSprite>;
    std::function<Layer(const wire::BattleReport&)> battleResult;
    std::function<Layer(double delay)> newFeature;  // takes the one that waits longest
    std::function<Layer()> titleUnlocked;
    std::function<Layer(int heroId)> heroUnlocked;
};

// Which HUD belongs to which mode, brought by the room that has it.
struct Huds {
    std::map<GameModeType, std::function<std::shared_ptr<UILayer>()>> make;
};

// Puts the right screen and the right HUD in place.
class RootScreenMediator : public Mediator<RootScreen> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    using Celebration = RootScreen::Celebration;
    void changeScreen(ScreenType type);
    void changeHud();
    void goBack();
    void confirm();
    void checkCurtainForZoom();
    void listenToCelebrations();
    void celebrateAtRest(double delay);
    void celebrateNext(double delay);
    template <class... Args>
    void celebrate(Celebration kind, const std::function<std::shared_ptr<MPSprite>(Args...)>& make,
                   std::type_identity_t<Args>... args);
    void showResult(const struct VictoryScreenEvent& event);
    void praiseFirstVictory();

    GameModeType hudOf_ = GameModeType::UNKNOWN;
    std::optional<int> newHero_;  // still waits to be celebrated
    Needs<Huds> huds{this};
    Needs<VarnAtlasManager> atlases{this};
    Needs<Celebrations> layers{this};
    Needs<GlobalInfo> global{this};
    Needs<TutorialLimits> tutorial{this};
    Needs<NewFeatureUnlockedManager> news{this};
    Needs<BattleReportManager> reports{this};
    Needs<BattleRequests> requests{this};
    Needs<AttackInfo> attack{this};
    Needs<UserInfo> user{this};
    Needs<CoreManager> scene{this};
};
