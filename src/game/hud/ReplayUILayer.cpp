#include "game/hud/ReplayUILayer.h"

#include "city/CoreManager.h"
#include "state/BattleEvents.h"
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
    listen(ReplayEndEvent::ENDED, [this] { view.returnHomeButton().setEnabled(false); });
    scene->startReplay();
}
