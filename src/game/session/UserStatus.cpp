#include "game/session/UserStatus.h"

#include "base/Clock.h"
#include "base/Log.h"
#include "city/CityEvents.h"
#include "city/CoreManager.h"
#include "data/DomainInfo.h"
#include "game/session/GameTickTimer.h"
#include "game/session/UserIdentificationManager.h"
#include "game/session/UserSettings.h"
#include "net/Alerts.h"
#include "net/ServerMessages.h"
#include "services/Constants.h"
#include "services/GameSoundManager.h"
#include "state/GlobalInfo.h"
#include "state/InterfaceEvents.h"
#include "state/LoadSnapshot.h"
#include "state/StateEvents.h"

namespace {

// Without these there is no city to show. Nothing is touched before all of them are known to be there.
bool isComplete(const wire::UserSnapshot& snapshot) {
    return snapshot.constructions && snapshot.constructions->mainBuilding && snapshot.resources && snapshot.jobs &&
           snapshot.military && snapshot.commons && snapshot.scores && snapshot.items && snapshot.basics;
}

}  // namespace

void HandleUserStatusResponseMessageCommand::execute(const wire::UserStatusResponseMessage& answer) {
    if (!isComplete(*answer.snapshot)) {
        log(LoggerContexts::GAME, "The user status lacks a part without which there is no city");
        return context().get<Alerts>().loginRefused();
    }
    GlobalInfo& global = context().get<GlobalInfo>();
    global.gameMode = GameModeType::NORMAL;
    global.lastGameTickUpdateTime = theClock().wallTime();
    dispatch(GameModeChangedEvent::CHANGE);

    context().get<UserInfo>().currentTimeInMillisWhenUserStatus = static_cast<double>(*answer.currentTimeInMillis);
    context().get<UserIdentificationManager>().keepProfile();
    noteFirstVisit();
    load(*answer.snapshot);
    showCity();

    const bool hasNewTitle = context().get<UserInfo>().hasTitleUnlockAnimation;
    if (hasNewTitle) dispatch(TitleUnlockedLayerEvent::SHOW);
}

void HandleUserStatusResponseMessageCommand::noteFirstVisit() {
    UserInfo& user = context().get<UserInfo>();
    wire::ClientMiscData& marks = user.userSettings.clientMiscData;
    const bool isFirst = *marks.newUser || *marks.registrationTimestamp == 0;
    if (!isFirst) return;
    marks.newUser = false;
    if (*marks.registrationTimestamp == 0) marks.registrationTimestamp = user.webServerTimestamp;
    dispatch(WebUserSettingsEvent::USER_SETTINGS_UPDATED);
}

void HandleUserStatusResponseMessageCommand::load(const wire::UserSnapshot& snapshot) {
    dispatch(BuildingOverlayStateUpdated::CLOSE_ALL_OVERLAY_VIEWS);
    dispatch(CanvasOptionsPanelEvent::CLOSE);

    const DomainInfo& domain = context().get<DomainInfo>();
    CityInfo& city = context().get<CityInfo>();
    const TutorialProgress tutorial{.mandatoryTutorialCompleted = *snapshot.basics->tutorialCompleted};
    loadCity(city.basic, *snapshot.constructions, domain);
    dispatch(ModelUpdateEvent::BUILDING_TYPES_UPDATED);
    loadArmy(city, *snapshot.military, domain, tutorial);
    loadJobs(city, *snapshot.jobs, domain);
    loadUser(context().get<UserInfo>(), snapshot, city.basic);
    theConstants().playerName = *snapshot.basics->name;
}

void HandleUserStatusResponseMessageCommand::showCity() {
    CoreManager& scene = context().get<CoreManager>();
    scene.createCity();
    scene.addBuildings(context().get<CityInfo>().basic.buildings);

    if (context().get<GlobalInfo>().currentScreen != ScreenType::CITY) {
        dispatch(ActivateScreenEvent::ACTIVATE);
        const double serverTime = context().get<UserInfo>().currentTimeInMillisWhenUserStatus;
        context().get<GameTickTimer>().restart(theClock().wallTime() - serverTime);
    }
    dispatch(ModelUpdateEvent::STATUS_UPDATED);
    dispatch(BuildingOverlayStateUpdated::SHOW_ALL_OVERLAY_VIEWS);
    context().get<GameSoundManager>().playCityMusic();
}

void HandleChangeNameResponseMessageCommand::execute(const wire::ChangeNameResponseMessage& answer) {
    if (answer.resultCode != wire::ResultCodes::RESULT_SUCCESS)
        return dispatch(ResultCodeHandleEvent::HANDLE_RESULT_CODE, {static_cast<int>(*answer.resultCode)});
    theConstants().playerName = context().get<UserInfo>().newName;
    dispatch(ModelUpdateEvent::NAME_UPDATED);
}
