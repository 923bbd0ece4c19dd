#include "game/buildings/BuildingCommands.h"

#include "base/i18n.h"
#include "city/CityEvents.h"
#include "city/CoreManager.h"
#include "city/TutorialLimits.h"
#include "game/PaidCommand.h"
#include "game/buildings/HomeBuildingManager.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"
#include "ui/windows/PromptWindow.h"

namespace {

// What the player does with buildings becomes a request to the server, after a question where it costs gems.
class BuildingCommand : public PaidCommand {
protected:
    using PaidCommand::PaidCommand;
    FindJob builders() const {
        return [&my = *buildings] { return my.ongoingJob(); };
    }
    Needs<HomeBuildingManager> buildings{this};
};

class UpgradeBuildingCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const UpgradeBuildingEvent& wish) {
        const auto building = city->basic.getBuildingInfoByInstanceId(wish.instanceId);
        const auto cost = buildings->upgradeCost(wish.instanceId);
        if (!building || building->level == 0 || !cost) return;
        if (mayBegin(UpgradeBuildingEvent::START_UPGRADE, wish, *cost, builders()))
            buildings->upgradeBuilding(wish.instanceId, wish.payment);
    }

private:
    Needs<CityInfo> city{this};
};

class ConstructBuildingCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const ConstructBuildingEvent& wish) {
        const auto cost = buildings->constructionCost(wish.typeId);
        if (!cost) return;
        if (mayBegin(ConstructBuildingEvent::CONSTRUCT, wish, *cost, builders()))
            buildings->constructBuilding(wish.typeId, wish.parcelPosition, wish.payment);
        else if (!wish.payment.needsGems())
            return;  // while the question is open, the building stays where the player has put it
        scene->exitBuildMode();
    }

private:
    Needs<CoreManager> scene{this};
};

// --- Running works

class PromptFinishUpgradeCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const UpgradeBuildingEvent& wish) {
        // The first lessons cost nothing, so there is nothing to ask.
        if (!tutorial->mandatoryTutorialCompleted)
            return dispatch(UpgradeBuildingEvent::FINISH_UPGRADE, wish);
        askToFinish([&my = *buildings, id = wish.instanceId] { return my.jobOf(id); },
                    {UpgradeBuildingEvent::FINISH_UPGRADE, wish});
    }

private:
    Needs<TutorialLimits> tutorial{this};
};

class FinishUpgradeCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const UpgradeBuildingEvent& wish) {
        const int id = wish.instanceId;
        const JobTime* job = buildings->jobOf(id);
        if (!job || !canPay(job->hardCurrencyToFinish())) return;
        if (buildings->getTowerChangeJobByInstanceId(id))
            buildings->finishTowerChangeJob(id);
        else
            buildings->finishConstructionJob(id);
    }
};

class PromptCancelUpgradeCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const UpgradeBuildingEvent& wish) {
        using namespace UIComponentFactory;
        const std::vector<PromptAction> answers{
            {makePromptButton(i18n("ui.window.stopjob.keep"))},
            {makePromptButton(i18n("ui.window.stopjob.stop"), Colors::red),
             {UpgradeBuildingEvent::CANCEL_UPGRADE, wish}}};
        // It closes by itself when there is nothing left to cancel.
        const std::vector<EventType<>> closing{ModelUpdateEvent::BUILDING_UPGRADE_JOBS_UPDATED};
        showWindow<GenericPromptWindowParams>(*bus, 600, 180, i18n("ui.window.prompt.cancelbuildingupgrade"),
                                              answers, closing);
    }
};

class CancelUpgradeCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const UpgradeBuildingEvent& wish) { buildings->cancelConstructionJob(wish.instanceId); }
};

// --- Without a price

class MoveBuildingCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const MoveBuildingEvent& wish) { buildings->moveBuilding(wish.instanceId, wish.x, wish.y); }
};

class HarvestResourcesCommand : public BuildingCommand {
public:
    using BuildingCommand::BuildingCommand;
    void execute(const HarvestResourcesEvent& wish) {
        if (user->gold() >= user->totalResourceCapacity) {
            dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.orecapacityfull")});
        } else {
            buildings->harvestResources(wish.instanceId);
            scene->harvestResources(wish.instanceId);
        }
        buildings->leaveAlone(wish.instanceId);
    }

private:
    Needs<CoreManager> scene{this};
};

}  // namespace

void bindBuildingCommands(CommandMap& commands) {
    commands.map<UpgradeBuildingCommand>(UpgradeBuildingEvent::START_UPGRADE);
    commands.map<PromptFinishUpgradeCommand>(UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE);
    commands.map<FinishUpgradeCommand>(UpgradeBuildingEvent::FINISH_UPGRADE);
    commands.map<PromptCancelUpgradeCommand>(UpgradeBuildingEvent::PROMPT_CANCEL_UPGRADE);
    commands.map<CancelUpgradeCommand>(UpgradeBuildingEvent::CANCEL_UPGRADE);
    commands.map<ConstructBuildingCommand>(ConstructBuildingEvent::CONSTRUCT);
    commands.map<MoveBuildingCommand>(MoveBuildingEvent::MOVE);
    commands.map<HarvestResourcesCommand>(HarvestResourcesEvent::HARVEST);
}
