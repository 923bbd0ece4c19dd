#include "app/Rooms.h"

#include "city/CoreManager.h"
#include "game/Game.h"
#include "game/chat/ChatPanel.h"
#include "game/session/GameTickTimer.h"
#include "game/session/UserIdentificationManager.h"
#include "net/ServerConnection.h"
#include "services/GameSoundManager.h"
#include "state/GlobalInfo.h"
#include "ui/MobileTheme.h"
#include "ui/layers/RootScreen.h"
#include "ui/windows/PromptWindow.h"
#include "ui/windows/ResourcesWindow.h"
#include "velum/Velum.h"

// The general rules first: a later one goes before an earlier one.
void bindMediators(MediatorMap& mediators) {
    mediators.map<GenericPromptWindowMediator>();
    mediators.map<ResourcesPanelMediator>();
    mediators.map<WindowLayerMediator>();
    mediators.map<TooltipLayerMediator>();
    mediators.map<LevelTooltipMediator>();
    mediators.map<CupTooltipMediator>();
    mediators.map<FloatingTextLayerMediator>();
    bindGameMediators(mediators);
}

void bindCommands(CommandMap& commands) {
    bindGameCommands(commands);
}

void identifyUser(Context& context) {
    context.get<UserIdentificationManager>().init();
}

void initTheme(Context& context) {
    velum::Theme::use(&context.get<MobileTheme>());
}

void buildInterface(Context& context) {
    context.get<GameSoundManager>().isInCity = [&global = context.get<GlobalInfo>()] {
        return global.gameMode == GameModeType::NORMAL;
    };
    velum::theVelum().stage().add<RootScreen>();
}

void fallSilent(Context& context) {
    context.get<ChatServerConnection>().disconnect();
    context.get<GameServerConnection>().disconnect();
    context.get<GameTickTimer>().stop();
}

namespace {

template <class View>
View* onStage() {
    return dynamic_cast<View*>(
        velum::theVelum().stage().find([](auto& part) { return dynamic_cast<View*>(&part) != nullptr; }));
}

// Some windows want an answer first.
GenericWindow* windowToClose() {
    const WindowLayer* layer = onStage<WindowLayer>();
    GenericWindow* top = layer ? layer->topWindow() : nullptr;
    const bool mayClose =
        top && (top->windowParams()->closeButtonEnabled || top->windowParams()->modalLayerEnabled);
    return mayClose ? top : nullptr;
}

}  // namespace

void goBack(Context& context) {
    EventBus& bus = context.get<EventBus>();
    if (GenericWindow* window = windowToClose())
        return bus.dispatch(WindowCloseEvent::NOTIFY_CLOSING,
                            {std::static_pointer_cast<GenericWindow>(window->shared_from_this())});
    if (ChatPanel* chat = onStage<ChatPanel>(); chat && chat->isShown()) return chat->toggle();
    if (context.get<GameRootHolder>().gameRoot() && context.get<CoreManager>().hasSelectedBuilding())
        return context.get<CoreManager>().cancelCanvasOperation();
    bus.dispatch(LeaveGameWindowEvent::SHOW);
}
