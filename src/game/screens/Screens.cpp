#include "game/screens/Screens.h"

#include <algorithm>

#include "base/i18n.h"
#include "city/CoreManager.h"
#include "city/TutorialLimits.h"
#include "data/BattleRules.h"
#include "game/army/HeadquartersWindow.h"
#include "game/attack/AttackEvents.h"
#include "game/attack/BattleRequests.h"
#include "game/news/BattleReportManager.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "game/tutorial/TutorialEvents.h"
#include "services/UiSounds.h"
#include "services/VarnAtlasManager.h"
#include "state/AttackInfo.h"
#include "state/BattleEvents.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"
#include "ui/windows/PromptWindow.h"

void CityScreenMediator::start() {
    const auto overlay = std::static_pointer_cast<SceneOverlay>(view.overlay().shared_from_this());
    scene->setOverlay([weak = std::weak_ptr(overlay)](Point at, double scale) {
        if (const auto held = weak.lock()) held->follow(at, scale);
    });
}
void CityScreenMediator::end() {
    if (root->gameRoot()) scene->setOverlay({});
}

void RootScreenMediator::start() {
    listen(ActivateScreenEvent::ACTIVATE, [this](const ActivateScreenEvent& event) {
        global->currentScreen = event.screen;
        if (!view.loadingLayer().ongoingShowAnimation()) changeScreen(event.screen);
    });
    listen(GameModeChangedEvent::CHANGE, [this] { changeHud(); });
    listen(BattleTransitionLayerEvent::SHOW_LAYER, [this](const BattleTransitionLayerEvent& event) {
        dispatch(UINotificationEvent::HIDE_STATIC_INFO);
        view.battleTransitionLayer().show(event.header, tutorial->mandatoryTutorialCompleted, event.advice);
    });
    listen(BattleTransitionLayerEvent::HIDE_LAYER, [this] {
        if (view.battleTransitionLayer().hasContent()) view.battleTransitionLayer().hide();
    });
    listen(BackEvent::PRESSED, [this] { goBack(); });
    listen(ConfirmEvent::PRESSED, [this] { confirm(); });
    listen(BattleTransitionLayerEvent::CHECK_LAYER_FOR_ZOOM, [this] { checkCurtainForZoom(); });

    listenToCelebrations();
}

void RootScreenMediator::changeScreen(ScreenType type) {
    if (type == ScreenType::CITY) return view.changeScreen(std::make_shared<CityScreen>());
    if (type != ScreenType::INITIAL) return;  // which nothing asks for
    const auto first = std::make_shared<BaseScreen>();
    first->addChild(atlases->makeInitialScreen());
    view.changeScreen(first, false);
}

void RootScreenMediator::goBack() {
    // It lies over everything, and would hide any question.
    if (TutorialPoseLayer& pose = view.tutorialLayer().poseLayer(); pose.isVisible())
        return pose.tapped.dispatch();
    if (view.battleTransitionLayer().hasContent()) return;  // there is nothing to go back to yet
    if (view.tooltipLayer().tooltip()) return dispatch(TooltipEvent::CLOSE_TOOLTIP);
    // One that must be answered stays; then the player may still leave.
    if (const GenericWindow* top = view.windowLayer().topWindow();
        top && top->windowParams()->modalLayerEnabled)
        return dispatch(WindowEvent::ASK_TOP_WINDOW_TO_CLOSE);
    if (MPSprite* celebration = view.topCelebration()) return celebration->tapped.dispatch();
    if (view.uiLayer()->goBack()) return;
    // In the lessons a building that is being placed stays in hand, as its "Cancel" says.
    const bool mustBePlaced =
        view.currentScreen() && view.currentScreen()->isBusy() && !tutorial->mandatoryTutorialCompleted;
    if (global->gameMode == GameModeType::NORMAL && scene->hasSelectedBuilding() && !mustBePlaced)
        return scene->cancelCanvasOperation();
    dispatch(LeaveGameWindowEvent::SHOW);
}

void RootScreenMediator::confirm() {
    if (TutorialPoseLayer& pose = view.tutorialLayer().poseLayer(); pose.isVisible())
        return pose.tapped.dispatch();
    if (view.battleTransitionLayer().hasContent()) return;
    if (const GenericWindow* top = view.windowLayer().topWindow()) {
        MPButton* yes = top->isClosing() ? nullptr : top->agreeingButton();
        if (yes) yes->press();
    } else if (MPSprite* celebration = view.topCelebration()) {
        celebration->tapped.dispatch();
    } else if (view.currentScreen()) {
        view.currentScreen()->confirm();
    }
}

void RootScreenMediator::changeHud() {
    const GameModeType mode = global->gameMode;
    const auto& make = huds->make;
    const auto found = make.find(mode);
    if (mode != hudOf_) {
        hudOf_ = mode;
        dispatch(TooltipEvent::CLOSE_TOOLTIP);  // it points at something that goes
        view.changeHud(found != make.end() ? found->second() : std::make_shared<UILayer>());
        if (view.currentScreen()) view.currentScreen()->setAlpha(1);  // a result may have covered its signs
    }
    dispatch(BattleTransitionLayerEvent::HIDE_LAYER);
}

void RootScreenMediator::listenToCelebrations() {
    listen(StopBattleTimerEvent::STOP, [this] { praiseFirstVictory(); });
    listen(VictoryScreenEvent::SHOW, [this](const VictoryScreenEvent& event) { showResult(event); });
    listen(VictoryScreenEvent::HIDE, [this] { view.endCelebration(Celebration::battleResult); });
    listen(NewFeatureUnlockedLayerEvent::CONSUME,
           [this](const NewFeatureUnlockedLayerEvent& event) { celebrateAtRest(event.delay); });
    listen(GameTickEvent::TICK, [this] { celebrateAtRest(0); });
    listen(NewFeatureUnlockedLayerEvent::HIDE, [this] {
        view.endCelebration(Celebration::newFeature);
        if (news->hasUnlockedFeature())
            dispatch(NewFeatureUnlockedLayerEvent::CONSUME, {.delay = 0.2});
        else
            dispatch(TutorialTriggerEvent::DEFAULT);
    });
    listen(TitleUnlockedLayerEvent::SHOW, [this] { celebrateAtRest(0); });
    listen(TitleUnlockedLayerEvent::HIDE, [this] {
        view.endCelebration(Celebration::titleUnlocked);
        celebrateAtRest(0);
    });
    listen(HeroUnlockedLayerEvent::SHOW, [this](const HeroUnlockedLayerEvent& event) {
        newHero_ = event.heroId;
        celebrateNext(0);
    });
    listen(HeroUnlockedLayerEvent::HIDE, [this] {
        view.endCelebration(Celebration::heroUnlocked);
        showWindow<HeadquartersWindowParams>(*bus, true);  // where the newcomer can be given the lead
    });
}

// A celebration closes all windows and lays down what is being carried. What must not interrupt the player
// waits for a quiet moment: the clock asks again.
void RootScreenMediator::celebrateAtRest(double delay) {
    if (view.isAtRest() && !scene->isPlacing()) celebrateNext(delay);
}

// Behind the curtain it would pass unseen, or come out in a battle.
void RootScreenMediator::celebrateNext(double delay) {
    if (global->gameMode != GameModeType::NORMAL || view.isCelebrating()) return;
    const auto afterwards = [=, this] { celebrateAtRest(delay); };
    if (!view.battleTransitionLayer().checkBattleTransitionLayer(connections_, afterwards)) return;
    if (newHero_)
        return celebrate(Celebration::heroUnlocked, layers->heroUnlocked, *std::exchange(newHero_, {}));
    if (reports->isTitleDue()) return celebrate(Celebration::titleUnlocked, layers->titleUnlocked);
    if (news->hasUnlockedFeature()) return celebrate(Celebration::newFeature, layers->newFeature, delay);
    if (!user->hasUntoldLevel || !tutorial->mandatoryTutorialCompleted) return;
    user->hasUntoldLevel = false;
    dispatch(ModelUpdateEvent::LEVEL_INFO_UPDATED);
}

template <class... Args>
void RootScreenMediator::celebrate(Celebration kind,
                                   const std::function<std::shared_ptr<MPSprite>(Args...)>& make,
                                   std::type_identity_t<Args>... args) {
    if (!make) return;
    scene->unselectBuilding();
    view.celebrate(kind, make(args...));
    dispatch(TooltipEvent::CLOSE_TOOLTIP);
    dispatch(WindowCloseEvent::CLOSE_ALL);
}

void RootScreenMediator::showResult(const VictoryScreenEvent& event) {
    // Whoever did not want to wait for it is on the way home, and finds it in the inbox.
    if (requests->isUnderWay()) return;
    if (tutorial->isInFirstBattle()) return dispatch(LeaveBattleEvent::RETURN_HOME);
    if (event.battleReport) celebrate(Celebration::battleResult, layers->battleResult, *event.battleReport);
}

// The first battle of all has no result layer, but a victory is heard and said while the dust settles.
void RootScreenMediator::praiseFirstVictory() {
    if (!tutorial->isInFirstBattle() || !attack->battleResult) return;
    const int stars = BattleRules::starsFor(100 * attack->battleResult->damagePercent);
    if (stars == 0) return;
    playSFX("s_victory");
    dispatch(UINotificationEvent::SHOW_INFO, {i18n("ui.common.battle.result." + std::to_string(stars))});
}

// The camera flies in when there is something to be seen.
void RootScreenMediator::checkCurtainForZoom() {
    const auto zoom = [this] { scene->zoomToCityCenter(); };
    if (view.battleTransitionLayer().checkBattleTransitionLayer(connections_, zoom)) zoom();
}
