#pragma once

#include <functional>
#include <map>
#include <memory>

#include "context/Mediator.h"
#include "game/hud/SceneOverlay.h"
#include "state/GlobalInfo.h"
#include "ui/layers/RootScreen.h"
#include "wire/Messages.h"

// Shows the city, a battle or a replay: the scene itself is drawn below, this holds what lies over it in the
// scene's own space.
class CityScreen : public BaseScreen {
public:
    // Moves and grows with the camera.
    SceneOverlay& overlay() const { return *overlay_; }
    CityScreen() : overlay_(add<SceneOverlay>()) {}

private:
    std::shared_ptr<SceneOverlay> overlay_;
};

class CityScreenMediator : public Mediator<CityScreen> {
public:
    using Mediator::Mediator;
    void start() override;
    void end() override;
};

// What a celebration looks like, brought by the room that has it.
struct Celebrations {
    using Layer = std::shared_ptr<MPSprite>;
    std::function<Layer(const wire::BattleReport&)> battleResult;
    std::function<Layer(double delay)> newFeature;  // takes the one that waits longest
    std::function<Layer()> titleUnlocked;
    std::function<Layer(int heroId)> heroUnlocked;
};

// Puts the right screen and the right HUD in place, and lets the scene and the layouts have their frame.
class RootScreenMediator : public Mediator<RootScreen> {
public:
    using Mediator::Mediator;
    void start() override;

    // The HUD of each mode, brought by the room that has it.
    using MakeHud = std::function<std::shared_ptr<UILayer>()>;

private:
    using Celebration = RootScreen::Celebration;
    void changeHud();
    void checkCurtainForZoom();
    void listenToCelebrations();
    template <class... Args>
    void celebrate(Celebration kind, const std::function<std::shared_ptr<MPSprite>(Args...)>& make,
                   std::type_identity_t<Args>... args);
    void showResult(const struct VictoryScreenEvent& event);

    GameModeType hudOf_ = GameModeType::UNKNOWN;
    Needs<Celebrations> layers{this};
};

// Which HUD belongs to which mode.
struct Huds {
    std::map<GameModeType, RootScreenMediator::MakeHud> make;
};
