#pragma once

#include <functional>
#include <map>
#include <memory>

#include "context/Mediator.h"
#include "game/hud/SceneOverlay.h"
#include "state/GlobalInfo.h"
#include "ui/layers/RootScreen.h"

// Shows the city, a battle or a replay: the scene itself is drawn below, this holds what lies over it in the scene's
// own space.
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

// Puts the right screen and the right HUD in place, and lets the scene and the layouts have their frame.
class RootScreenMediator : public Mediator<RootScreen> {
public:
    using Mediator::Mediator;
    void start() override;

    // The HUD of each mode, brought by the room that has it.
    using MakeHud = std::function<std::shared_ptr<UILayer>()>;

private:
    void changeHud();
    void checkCurtainForZoom();

    GameModeType hudOf_ = GameModeType::UNKNOWN;
};

// Which HUD belongs to which mode.
struct Huds {
    std::map<GameModeType, RootScreenMediator::MakeHud> make;
};
