#pragma once

#include "city/CityEvents.h"
#include "game/PaidCommand.h"
#include "game/buildings/HomeBuildingManager.h"

// Raise a building by a level. FINISH_ONGOING and TOP_OFF_RESOURCES pay with gems for what stood in the way:
// a busy builder, missing gold.
struct UpgradeBuildingEvent {
    int instanceId = -1;

    static const EventType<UpgradeBuildingEvent> START_UPGRADE_SOFT_CURRENCY;
    static const EventType<UpgradeBuildingEvent> START_UPGRADE_FINISH_ONGOING;
    static const EventType<UpgradeBuildingEvent> START_UPGRADE_TOP_OFF_RESOURCES;
    static const EventType<UpgradeBuildingEvent> START_UPGRADE_TOP_OFF_RESOURCES_FINISH_ONGOING;
    static const EventType<UpgradeBuildingEvent> PROMPT_FINISH_UPGRADE;
    static const EventType<UpgradeBuildingEvent> FINISH_UPGRADE;
    static const EventType<UpgradeBuildingEvent> PROMPT_CANCEL_UPGRADE;
    static const EventType<UpgradeBuildingEvent> CANCEL_UPGRADE;
};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::START_UPGRADE_SOFT_CURRENCY{
    "startUpgradeBuildingSoftCurrency"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::START_UPGRADE_FINISH_ONGOING{
    "startUpgradeBuildingFinishOngoing"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::START_UPGRADE_TOP_OFF_RESOURCES{
    "startUpgradeBuildingTopOffResources"};
inline constexpr EventType<UpgradeBuildingEvent>
    UpgradeBuildingEvent::START_UPGRADE_TOP_OFF_RESOURCES_FINISH_ONGOING{
        "startUpgradeBuildingTopOffResourcesFinishOngoing"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE{
    "promptFinishUpgradeBuilding"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::FINISH_UPGRADE{
    "finishUpgradeBuilding"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::PROMPT_CANCEL_UPGRADE{
    "promptCancelUpgradeBuilding"};
inline constexpr EventType<UpgradeBuildingEvent> UpgradeBuildingEvent::CANCEL_UPGRADE{
    "cancelUpgradeBuilding"};

// What the player does with buildings becomes a request to the server, after a question where it costs gems.
class BuildingCommand : public PaidCommand {
protected:
    using PaidCommand::PaidCommand;
    Needs<HomeBuildingManager> buildings{this};
};

class UpgradeBuildingCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const UpgradeBuildingEvent& event, std::string_view type);

private:
    void start(int instanceId);
    void start(int instanceId, const Payment& payment);
    void promptFinish(int instanceId);
    void finish(int instanceId);
    void promptCancel(int instanceId);
};

class ConstructBuildingCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const ConstructBuildingEvent& event, std::string_view type);
};

class MoveBuildingCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const MoveBuildingEvent& event) {
        buildings->moveBuilding(event.instanceId, event.x, event.y);
    }
};

class HarvestResourcesCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const HarvestResourcesEvent& event);
};
