#pragma once

#include "context/Command.h"
#include "state/Payment.h"

// What the player wants done with a building. Construction, moves and harvests begin in the scene and stand
// in CityEvents.h.
struct UpgradeBuildingEvent {
    int instanceId = -1;
    // Of START_UPGRADE: what the player has agreed to.
    Payment payment = {};

    static const EventType<UpgradeBuildingEvent> START_UPGRADE;
    // Running works, the change of a tower's class included. PROMPT_… asks the player first.
    static const EventType<UpgradeBuildingEvent> PROMPT_FINISH_UPGRADE;
    static const EventType<UpgradeBuildingEvent> FINISH_UPGRADE;
    static const EventType<UpgradeBuildingEvent> PROMPT_CANCEL_UPGRADE;
    static const EventType<UpgradeBuildingEvent> CANCEL_UPGRADE;
};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::START_UPGRADE{"startUpgradeBuilding"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE{
    "promptFinishUpgradeBuilding"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::FINISH_UPGRADE{
    "finishUpgradeBuilding"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::PROMPT_CANCEL_UPGRADE{
    "promptCancelUpgradeBuilding"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::CANCEL_UPGRADE{
    "cancelUpgradeBuilding"};

void bindBuildingCommands(CommandMap& commands);
