#include "game/attack/BattleRequests.h"

#include <sstream>
#include "base/Clock.h"
#include "base/i18n.h"
#include "city/TutorialLimits.h"
#include "game/attack/AttackEvents.h"
#include "game/attack/AttackManager.h"
#include "game/session/UserManager.h"
#include "game/tutorial/TutorialManager.h"
#include "services/ApplicationUtil.h"
#include "services/ConfigurationFileService.h"
#include "state/GlobalInfo.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "velum/Velum.h"

void BattleRequests::start() {
    connections_ += bus->listen(BattleRecordEvent::PREPARED, [this] {
        isAccepted_ = false;
        waiting_.clear();
    });
    connections_ += bus->listen(BattleRecordEvent::STARTED, [this] { battleStarts(); });
    connections_ += bus->listen(BattleRecordEvent::ENDED, [this] { battleEnds(); });
    connections_ += bus->listen(DeltaTimePackEvent::READY, [this](const DeltaTimePackEvent& news) {
        wire::BattleFragment fragment;
        fragment.deltaTimes.push_back(wire::encode(news.pack));
        record(std::move(fragment));
    });
    connections_ += bus->listen(DeploymentEvent::DEPLOYED, [this](const DeploymentEvent& news) {
        wire::BattleFragment fragment;
        fragment.deploys.push_back(wire::encode(news.deployment));
        record(std::move(fragment));
    });
    connections_ += bus->listen(GameTickEvent::TICK, [this] { watchTheClock(); });
    connections_ += bus->listen(GameModeChangedEvent::CHANGE, [this] { isUnderWay_ = false; });
}

bool BattleRequests::maySearch() const {
    const bool fights =
        global->gameMode == GameModeType::BATTLE && attack->stage != AttackInfo::Stage::looking;
    return !isUnderWay_ && !fights;
}

// The text has a piece of advice on each line, and each battle brings another one.
void BattleRequests::closeCurtain(const std::string& key) {
    std::istringstream text(i18n(key + ".desc"));
    std::vector<std::string> advice;
    for (std::string line; std::getline(text, line);) advice.push_back(line);
    bus->dispatch(
        BattleTransitionLayerEvent::SHOW_LAYER,
        {.header = i18n(key + ".header"), .advice = advice.empty() ? "" : advice[searches_ % advice.size()]});
}

void BattleRequests::searchTarget(bool topOffResources) {
    isUnderWay_ = true;
    ++searches_;
    closeCurtain("ui.transition.battle.hint");
    wire::NextTargetMessage message;
    message.topOffResources = topOffResources;
    velum::theJuggler().call(1, connections_, [this, message] { server->send(message); });
}

void BattleRequests::searchAfterRest() {
    rested_.disconnectAll();
    rested_ += bus->listenOnce(ModelUpdateEvent::REST_DURATION_UPDATED, [this] {
        if (user->remainingDurationToRest <= 0)
            bus->dispatch(RequestTargetEvent::PVP, {.topOffResources = true});
    });
    players->restoreRest();
}

void BattleRequests::returnHome() {
    if (isUnderWay_ || global->gameMode != GameModeType::BATTLE) return;
    isUnderWay_ = true;
    bus->dispatch(UINotificationEvent::HIDE_STATIC_INFO);
    closeCurtain("ui.transition.city.hint");
    velum::theJuggler().call(1.2, connections_, [this] { players->requestUserStatus(); });
}

void BattleRequests::battleStarts() {
    wire::StartBattleMessage message;
    message.battleConfigVersion = ownVersion();
    server->send(message);
}

wire::BattleConfigVersion BattleRequests::ownVersion() const {
    wire::BattleConfigVersion own;
    own.appVersion = std::string(ApplicationUtil::getVersionLabel());
    for (const auto& [name, version] : files->getConfigFileVersions(true))
        own.clientConfigFiles.push_back({.name = name, .version = version});
    return own;
}

void BattleRequests::record(wire::BattleFragment fragment) {
    wire::AddBattleFragmentMessage message;
    message.fragment = std::move(fragment);
    if (isAccepted_)
        server->send(message);
    else
        waiting_.push_back(std::move(message));
}

void BattleRequests::startAccepted() {
    isAccepted_ = true;
    for (const wire::AddBattleFragmentMessage& message : std::exchange(waiting_, {})) server->send(message);
}

void BattleRequests::battleEnds() {
    if (isUnderWay_) return;  // the server has refused this battle
    lessons->battleFought();
    wire::EndBattleMessage message;
    message.damagePercent = attack->battleResult->damagePercent;
    message.hqDemolished = attack->battleResult->hqDemolished;
    message.remainingDurationInSeconds = attack->battleResult->remainingDurationInSeconds;
    message.userClickedEndBattle = attack->battleResult->userClickedEndBattle;
    server->send(message);
    askedForResultAt_ = theClock().now();
    isToldToWait_ = false;
}

// The server plays the battle again before it answers. Whoever has to wait for that sees it, and is not left
// standing before the ruins.
void BattleRequests::waitForResult() {
    constexpr std::int64_t unnoticed = 2500, patience = 60'000;  // ms
    const std::int64_t waited = theClock().now() - askedForResultAt_;
    if (waited > patience) return returnHome();
    if (waited > unnoticed && !std::exchange(isToldToWait_, true))
        bus->dispatch(UINotificationEvent::SHOW_STATIC_INFO, {i18n("ui.battle.waiting")});
}

// Whoever waits too long is sent into battle, and whoever fights too long is called back. In the lessons
// there is time to read.
void BattleRequests::watchTheClock() {
    if (global->gameMode != GameModeType::BATTLE || isUnderWay_) return;
    if (attack->stage == AttackInfo::Stage::over) return waitForResult();
    if (attack->battleEnded()) return;
    if (attacks->remainingTime() >= 0) return;
    if (attack->inBattle())
        bus->dispatch(LeaveBattleEvent::END_BATTLE);
    else if (tutorial->mandatoryTutorialCompleted)
        attacks->requestBattleStart();
}
