#pragma once

#include "context/Command.h"
#include "data/StatIdentity.h"
#include "state/Payment.h"

// Train a stat by a level.
struct UpgradeStatEvent {
    StatIdentity statIdentity{};
    Payment payment = {};  // of START_UPGRADE: what the player has agreed to

    static const EventType<UpgradeStatEvent> START_UPGRADE;
    static const EventType<UpgradeStatEvent> PROMPT_FINISH_UPGRADE;  // asks the player first
    static const EventType<UpgradeStatEvent> FINISH_UPGRADE;
    static const EventType<UpgradeStatEvent> CONFIRM_UPGRADE;  // its window may go; nothing sends it
};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::START_UPGRADE{"startUpgradeStat"};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::PROMPT_FINISH_UPGRADE{
    "promptFinishUpgradeStat"};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::FINISH_UPGRADE{"finishUpgradeStat"};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::CONFIRM_UPGRADE{"confirmUpgradeStat"};

// A stat has reached its next level, in that building.
struct StatUpgradeJobFinishedEvent {
    StatIdentity statIdentity{};
    int instanceId = -1;

    static const EventType<StatUpgradeJobFinishedEvent> FINISHED;
};
inline constexpr EventType<StatUpgradeJobFinishedEvent> StatUpgradeJobFinishedEvent::FINISHED{
    "statUpgradeFinished"};

// Gives a tower another class.
struct ChangeTowerClassEvent {
    int instanceId = -1;
    int towerClassId = 0;
    Payment payment = {};  // what the player has agreed to

    static const EventType<ChangeTowerClassEvent> CHANGE_TOWER_CLASS;
    static const EventType<ChangeTowerClassEvent> CHANGE_TOWER_CLASS_ENDED;  // the request is on its way
};
inline constexpr EventType<ChangeTowerClassEvent> ChangeTowerClassEvent::CHANGE_TOWER_CLASS{
    "changeTowerClass"};
inline constexpr EventType<ChangeTowerClassEvent> ChangeTowerClassEvent::CHANGE_TOWER_CLASS_ENDED{
    "changeTowerClassEnded"};

struct UnlockHeroEvent {
    int heroId = 0;
    bool hiring = false;  // as long as the contract lasts, else for ever

    static const EventType<UnlockHeroEvent> UNLOCK_HERO;
    static const EventType<UnlockHeroEvent> CONFIRM_HERO_UNLOCK;  // the request is on its way
};
inline constexpr EventType<UnlockHeroEvent> UnlockHeroEvent::UNLOCK_HERO{"unlockHero"};
inline constexpr EventType<UnlockHeroEvent> UnlockHeroEvent::CONFIRM_HERO_UNLOCK{"confirmHeroUnlock"};

void bindArmyCommands(CommandMap& commands);
