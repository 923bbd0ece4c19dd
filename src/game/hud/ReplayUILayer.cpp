#include "game/hud/ReplayUILayer.h"

#include "base/i18n.h"
#include "city/CoreManager.h"
#include "state/BattleEvents.h"
#include "state/InterfaceEvents.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;

void ReplayUILayer::initLayout() {
    home_ = createAndAddButton<MediumButton>(*this, {.width = 137, .color = Colors::red, .label = "Return"});
    home_->setPosition(15, 15);
}

bool ReplayUILayer::goBack() {
    home_->press();  // once: then it is on its way
    return true;
}

void ReplayUILayerMediator::start() {
    view.init();
    listen(view.returnHomeButton().triggered, [this] { dispatch(ReplayEndEvent::ENDED); });
    // The city stays for whoever wants to look around, so somebody has to say that nothing will follow.
    listen(StopBattleTimerEvent::STOP,
           [this] { dispatch(UINotificationEvent::SHOW_STATIC_INFO, {i18n("ui.battle.replayed")}); });
    listen(ReplayEndEvent::ENDED, [this] {
        dispatch(UINotificationEvent::HIDE_STATIC_INFO);
        view.returnHomeButton().setEnabled(false);
    });
    scene->startReplay();
}
