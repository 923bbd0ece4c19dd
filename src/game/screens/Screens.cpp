#include "game/screens/Screens.h"

#include "city/CoreManager.h"
#include "game/session/UserStatus.h"
#include "platform/Loop.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "velum/Velum.h"

void CityScreenMediator::start() {
    // From now on the scene draws first and lets the interface draw over it.
    velum::theVelum().setSharesFrame(true);
    context().get<CoreManager>().setOverlay([overlay = std::weak_ptr(view.overlay().shared_from_this())](Point at, double scale) {
        const auto held = overlay.lock();
        if (!held) return;
        held->setPosition(at.x, at.y);
        held->setScale(scale);
    });
}
void CityScreenMediator::end() {
    if (context().get<GameRootHolder>().gameRoot()) context().get<CoreManager>().setOverlay({});
    velum::theVelum().setSharesFrame(false);
}

void RootScreenMediator::start() {
    listen(ActivateScreenEvent::ACTIVATE, [this](const ActivateScreenEvent& event) {
        if (event.screen != ActivateScreenEvent::Screen::city) return;
        context().get<GlobalInfo>().currentScreen = ScreenType::CITY;
        view.changeScreen(std::make_shared<CityScreen>());
    });
    listen(GameModeChangedEvent::CHANGE, [this] { changeHud(); });
    listen(BattleTransitionLayerEvent::SHOW_LAYER, [this](const BattleTransitionLayerEvent& event) {
        dispatch(UINotificationEvent::HIDE_STATIC_INFO);
        view.battleTransitionLayer().show(event.header, true);
    });
    listen(BattleTransitionLayerEvent::HIDE_LAYER, [this] {
        if (view.battleTransitionLayer().hasContent()) view.battleTransitionLayer().hide();
    });
    listen(BattleTransitionLayerEvent::CHECK_LAYER_FOR_ZOOM, [this] { checkCurtainForZoom(); });

    connections_ += platform::theLoop().onFrame([this] {
        if (CanvasGameRoot* scene = context().get<GameRootHolder>().gameRoot()) scene->update();
        TwoPassLayout::drawWaitingLayouts();
    });
}

void RootScreenMediator::changeHud() {
    const GameModeType mode = context().get<GlobalInfo>().gameMode;
    const auto& make = context().get<Huds>().make;
    const auto found = make.find(mode);
    if (mode != hudOf_ && found != make.end()) {
        hudOf_ = mode;
        view.changeHud(found->second());
    }
    dispatch(BattleTransitionLayerEvent::HIDE_LAYER);
}

// The camera flies in when there is something to be seen.
void RootScreenMediator::checkCurtainForZoom() {
    const auto zoom = [this] { context().get<CoreManager>().zoomToCityCenter(); };
    if (view.battleTransitionLayer().checkBattleTransitionLayer(zoom)) zoom();
}
