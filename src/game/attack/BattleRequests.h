#pragma once

#include "base/RandomLooks.h"
#include "context/Context.h"
#include "net/ServerMessages.h"
#include "state/AttackInfo.h"
#include "state/BattleEvents.h"

class AttackManager;
class ConfigurationFileService;
class TutorialManager;
class UserManager;
struct GlobalInfo;
struct TutorialLimits;
struct UserInfo;

// What the server hears of an attack: the search, the beginning, the record while it grows, the end, and the
// way home. The record waits here until the server has accepted the battle.
class BattleRequests : public Service {
public:
    using Service::Service;
    void start() override;

    // Behind the curtain, which comes first. While a search or the way home is under way, nothing else
    // begins.
    void searchTarget(bool topOffResources);
    void returnHome();
    bool isUnderWay() const { return isUnderWay_; }
    void stayHere() { isUnderWay_ = false; }
    bool maySearch() const;  // nor from the middle of a battle
    // Pays for the rest of the rest. The search goes on by itself when the server has agreed.
    void searchAfterRest();

    void startAccepted();

    // The program and the data files by which battles are fought here.
    wire::BattleConfigVersion ownVersion() const;

private:
    void closeCurtain(const std::string& key);
    void battleStarts();
    void battleEnds();
    void record(wire::BattleFragment fragment);
    void watchTheClock();
    void waitForResult();

    bool isUnderWay_ = false;
    bool isAccepted_ = false;
    std::int64_t askedForResultAt_ = 0;  // ms of the clock
    bool isToldToWait_ = false;
    std::vector<wire::AddBattleFragmentMessage> waiting_;
    Connections connections_;
    Connections rested_;  // one wait at most: one payment leads to one battle
    // Begins anywhere, so that each evening has other advice.
    std::size_t searches_ = static_cast<std::size_t>(randomLooks().next() * 1000);
    Needs<EventBus> bus{this};
    Needs<ServerMessages> server{this};
    Needs<AttackInfo> attack{this};
    Needs<GlobalInfo> global{this};
    Needs<TutorialLimits> tutorial{this};
    Needs<AttackManager> attacks{this};
    Needs<TutorialManager> lessons{this};
    Needs<UserInfo> user{this};
    Needs<UserManager> players{this};
    Needs<ConfigurationFileService> files{this};
};
