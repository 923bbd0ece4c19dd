#pragma once

#include "data/TypeIds.h"
#include "game/PaidCommand.h"

// Train a stat by a level. The last three of the first four are the answers to what may stand in the way.
struct UpgradeStatEvent {
    StatIdentity statIdentity{};

    static const EventType<UpgradeStatEvent> START_UPGRADE_SOFT_CURRENCY;
    static const EventType<UpgradeStatEvent> START_UPGRADE_FINISH_ONGOING;
    static const EventType<UpgradeStatEvent> START_UPGRADE_TOP_OFF_RESOURCES;
    static const EventType<UpgradeStatEvent> START_UPGRADE_TOP_OFF_RESOURCES_FINISH_ONGOING;
    static const EventType<UpgradeStatEvent> PROMPT_FINISH_UPGRADE;
    static const EventType<UpgradeStatEvent> FINISH_UPGRADE;
};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::START_UPGRADE_SOFT_CURRENCY{
    "startUpgradeStatSoftCurrency"};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::START_UPGRADE_FINISH_ONGOING{
    "startUpgradeStatFinishOngoing"};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::START_UPGRADE_TOP_OFF_RESOURCES{
    "startUpgradeStatTopOffResources"};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::START_UPGRADE_TOP_OFF_RESOURCES_FINISH_ONGOING{
    "startUpgradeStatTopOffResourcesFinishOngoing"};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::PROMPT_FINISH_UPGRADE{
    "promptFinishUpgradeStat"};
inline constexpr EventType<UpgradeStatEvent> UpgradeStatEvent::FINISH_UPGRADE{"finishUpgradeStat"};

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

    static const EventType<ChangeTowerClassEvent> CHANGE_TOWER_CLASS_SOFT_CURRENCY;
    static const EventType<ChangeTowerClassEvent> CHANGE_TOWER_CLASS_TOP_OFF_RESOURCES;
    static const EventType<ChangeTowerClassEvent> CHANGE_TOWER_CLASS_ENDED;  // the request is on its way
};
inline constexpr EventType<ChangeTowerClassEvent> ChangeTowerClassEvent::CHANGE_TOWER_CLASS_SOFT_CURRENCY{
    "changeTowerClassSoftCurrency"};
inline constexpr EventType<ChangeTowerClassEvent> ChangeTowerClassEvent::CHANGE_TOWER_CLASS_TOP_OFF_RESOURCES{
    "changeTowerClassTopOffResources"};
inline constexpr EventType<ChangeTowerClassEvent> ChangeTowerClassEvent::CHANGE_TOWER_CLASS_ENDED{
    "changeTowerClassEnded"};

// For ever, or as long as the contract lasts.
struct UnlockHeroEvent {
    int heroId = 0;

    static const EventType<UnlockHeroEvent> PURCHASE_HERO;
    static const EventType<UnlockHeroEvent> HIRE_HERO;
    static const EventType<UnlockHeroEvent> CONFIRM_HERO_UNLOCK;  // the request is on its way
};
inline constexpr EventType<UnlockHeroEvent> UnlockHeroEvent::PURCHASE_HERO{"getHero"};
inline constexpr EventType<UnlockHeroEvent> UnlockHeroEvent::HIRE_HERO{"hireHero"};
inline constexpr EventType<UnlockHeroEvent> UnlockHeroEvent::CONFIRM_HERO_UNLOCK{"confirmHeroUnlock"};

class UpgradeStatCommand : public PaidCommand {
public:
    using PaidCommand::PaidCommand;
    void execute(const UpgradeStatEvent& event, std::string_view type);

private:
    void start(const StatIdentity& stat);
    void promptFinish(const StatIdentity& stat);
    void finish(const StatIdentity& stat);
};

class ChangeTowerClassCommand : public PaidCommand {
public:
    using PaidCommand::PaidCommand;
    void execute(const ChangeTowerClassEvent& event, std::string_view type);
};

class UnlockHeroCommand : public PaidCommand {
public:
    using PaidCommand::PaidCommand;
    void execute(const UnlockHeroEvent& event, std::string_view type);
};

void bindArmyCommands(CommandMap& commands);
