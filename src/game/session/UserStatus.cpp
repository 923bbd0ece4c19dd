#include "game/session/UserStatus.h"

#include "base/Clock.h"
#include "base/Log.h"
#include "base/i18n.h"
#include "city/CityEvents.h"
#include "city/CoreManager.h"
#include "data/CityRules.h"
#include "data/DomainInfo.h"
#include "game/attack/BattleRequests.h"
#include "game/news/AnnouncementManager.h"
#include "game/news/BattleReportManager.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "game/session/Homecoming.h"
#include "game/session/KontagentManager.h"
#include "game/session/UserIdentificationManager.h"
#include "game/session/UserManager.h"
#include "game/session/UserSettings.h"
#include "game/tutorial/TutorialEvents.h"
#include "game/tutorial/TutorialManager.h"
#include "moraki/TimeOut.h"
#include "net/Alerts.h"
#include "platform/Device.h"
#include "platform/Files.h"
#include "services/Constants.h"
#include "services/Environment.h"
#include "services/GameSoundManager.h"
#include "services/VarnAtlasManager.h"
#include "state/GlobalInfo.h"
#include "state/InterfaceEvents.h"
#include "state/LoadSnapshot.h"
#include "state/StateEvents.h"

namespace {

// Without these there is no city to show. Nothing is touched before all of them are known to be there.
bool isComplete(const wire::UserSnapshot& snapshot) {
    return snapshot.constructions && snapshot.constructions->mainBuilding && snapshot.resources &&
           snapshot.jobs && snapshot.military && snapshot.commons && snapshot.scores && snapshot.items &&
           snapshot.basics;
}

}  // namespace

void HandleUserStatusResponseMessageCommand::execute(const wire::UserStatusResponseMessage& answer) {
    // Meanwhile the player has set out for a battle, or has been sent one to watch. Once they are back, the
    // game asks again.
    const bool setsOut =
        global->gameMode == GameModeType::NORMAL && context().get<BattleRequests>().isUnderWay();
    if (setsOut || players->isStatusDue()) return players->requestUserStatusSoon();
    if (!isComplete(*answer.snapshot)) {
        log(LoggerContexts::GAME, "The user status lacks a part without which there is no city");
        return alerts->loginRefused();
    }
    global->gameMode = GameModeType::NORMAL;
    global->lastGameTickUpdateTime = theClock().wallTime();
    global->watchAheadAtStatus = watchAhead();
    dispatch(GameModeChangedEvent::CHANGE);

    user->currentTimeInMillisWhenUserStatus = static_cast<double>(*answer.currentTimeInMillis);
    user->userStatusCameAt = theClock().wallTime();
    const bool isKept = account->keepProfile();
    noteFirstVisit();
    load(*answer.snapshot);
    showCity();
    if (players->isFirstLoad()) beginPlay();
    celebrate(answer.snapshot->commons->newFeatureEvents);
    dispatch(TutorialTriggerEvent::DEFAULT);
    if (!isKept)
        dispatch(
            UINotificationEvent::SHOW_WARNING,
            {.message = i18n1("ui.keyring.notkept", platform::settingsFolder().path().string()), .delay = 1});
}

void HandleUserStatusResponseMessageCommand::noteFirstVisit() {
    wire::ClientMiscData& marks = user->userSettings.clientMiscData;
    lessons->isNewUser = *marks.newUser;
    const bool isFirst = *marks.newUser || *marks.registrationTimestamp == 0;
    if (!isFirst) return;
    marks.newUser = false;
    if (*marks.registrationTimestamp == 0) marks.registrationTimestamp = user->webServerTimestamp;
    dispatch(WebUserSettingsEvent::USER_SETTINGS_UPDATED);
}

void HandleUserStatusResponseMessageCommand::load(const wire::UserSnapshot& snapshot) {
    dispatch(BuildingOverlayStateUpdated::CLOSE_ALL_OVERLAY_VIEWS);
    dispatch(CanvasOptionsPanelEvent::CLOSE);
    dispatch(BuildingOptionsEvent::CLOSE);

    tutorial->mandatoryTutorialCompleted = *snapshot.basics->tutorialCompleted;
    loadCityConstructions(city->basic, *snapshot.constructions, *domain);
    dispatch(ModelUpdateEvent::BUILDING_TYPES_UPDATED);
    loadUser(*user, snapshot, city->basic);
    lessons->create(snapshot.tutorial);
    loadArmy(*city, *snapshot.military, *domain, *tutorial);
    loadJobs(*city, *snapshot.jobs, *domain);
    if (snapshot.achievements) achievements->initializeAchievements(*snapshot.achievements);
    theConstants().playerName = *snapshot.basics->name;
}

void HandleUserStatusResponseMessageCommand::showCity() {
    scene->createCity();
    scene->addBuildings(city->basic.buildings);

    if (global->currentScreen != ScreenType::CITY) {
        // Until now it was all that there was to see.
        atlases->removeInitialScreen();
        dispatch(ActivateScreenEvent::ACTIVATE);
        dispatch(GameTickEvent::START);
    }
    dispatch(ModelUpdateEvent::STATUS_UPDATED);
    dispatch(BuildingOverlayStateUpdated::SHOW_ALL_OVERLAY_VIEWS);
    sounds->playCityMusic();
}

// The inbox can wait until the city has been looked at.
void HandleUserStatusResponseMessageCommand::beginPlay() {
    TimeOut& later = *root->gameRoot()->timeOut;
    later.addJobToTime(2600,
                       [&context = context()] { context.get<BattleReportManager>().getBattleReports(); });
    later.addJobToTime(3500,
                       [&context = context()] { context.get<AnnouncementManager>().getAnnouncements(); });

    homecoming->begin();

    analytics->trackCustomEvent("Success", {.st1 = platform::device::model(),
                                            .st2 = "Guest",
                                            .st3 = theEnvironment().getDeviceIdValue().value_or(""),
                                            .l = std::to_string(user->level),
                                            .v = user->gameProfile.gameId});
}

// A new title comes first; what is new besides follows it.
void HandleUserStatusResponseMessageCommand::celebrate(
    const std::vector<wire::NewFeatureEventSnapshot>& features) {
    for (const wire::NewFeatureEventSnapshot& feature : features) news->addNewUnlockedFeature(feature);
    if (user->hasTitleUnlockAnimation)
        dispatch(TitleUnlockedLayerEvent::SHOW);
    else if (news->hasUnlockedFeature())
        dispatch(NewFeatureUnlockedLayerEvent::CONSUME);
}
