#include "game/buildings/BuildingCommands.h"

#include <algorithm>

#include "base/i18n.h"
#include "city/CoreManager.h"
#include "city/TutorialLimits.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "ui/windows/PromptWindow.h"

namespace {

template <class Event>
struct PaidAs {
    const EventType<Event>& type;
    Payment payment;
};

using namespace Payments;

}  // namespace

// --- Upgrades

void UpgradeBuildingCommand::execute(const UpgradeBuildingEvent& event, std::string_view type) {
    using E = UpgradeBuildingEvent;
    const int id = event.instanceId;
    if (type == E::START_UPGRADE_SOFT_CURRENCY.name) return start(id);
    if (type == E::START_UPGRADE_TOP_OFF_RESOURCES.name) return start(id, withGems);
    if (type == E::START_UPGRADE_FINISH_ONGOING.name) return start(id, finishingFirst);
    if (type == E::START_UPGRADE_TOP_OFF_RESOURCES_FINISH_ONGOING.name) return start(id, withAll);
    if (type == E::PROMPT_FINISH_UPGRADE.name) return promptFinish(id);
    if (type == E::FINISH_UPGRADE.name) return finish(id);
    if (type == E::PROMPT_CANCEL_UPGRADE.name) return promptCancel(id);
    if (type == E::CANCEL_UPGRADE.name) return buildings->cancelConstructionJob(id);
}

void UpgradeBuildingCommand::start(int id) {
    const auto building = context().get<CityInfo>().basic.getBuildingInfoByInstanceId(id);
    const auto cost = buildings->upgradeCost(id);
    if (!building || building->level == 0 || !cost) return;
    using E = UpgradeBuildingEvent;
    const Answers answers{{E::START_UPGRADE_TOP_OFF_RESOURCES, {id}},
                          {E::START_UPGRADE_FINISH_ONGOING, {id}},
                          {E::START_UPGRADE_TOP_OFF_RESOURCES_FINISH_ONGOING, {id}}};
    if (mayBeginAtOnce(*cost, buildings->ongoingJob(), answers)) buildings->upgradeBuilding(id, withGold);
}

void UpgradeBuildingCommand::start(int id, const Payment& payment) {
    const auto cost = buildings->upgradeCost(id);
    if (cost && canPay(*cost, payment, buildings->ongoingJob())) buildings->upgradeBuilding(id, payment);
}

void UpgradeBuildingCommand::promptFinish(int id) {
    const PreparedEvent finishNow(UpgradeBuildingEvent::FINISH_UPGRADE, {id});
    // The first lessons cost nothing, so there is nothing to ask.
    if (!context().get<TutorialLimits>().mandatoryTutorialCompleted)
        return dispatch(UpgradeBuildingEvent::FINISH_UPGRADE, {id});
    if (const JobTime* job = buildings->jobOf(id))
        askForGems(i18n("ui.window.speedupgrade.desc"), job->hardCurrencyToFinish(), finishNow);
}
void UpgradeBuildingCommand::finish(int id) {
    const JobTime* job = buildings->jobOf(id);
    if (!job || !canPay(job->hardCurrencyToFinish())) return;
    if (buildings->getTowerChangeJobByInstanceId(id))
        buildings->finishTowerChangeJob(id);
    else
        buildings->finishConstructionJob(id);
}
void UpgradeBuildingCommand::promptCancel(int id) {
    using namespace UIComponentFactory;
    const std::vector<PromptAction> answers{
        {makePromptButton(i18n("ui.common.cancel"), Colors::red)},
        {makePromptButton(i18n("ui.common.ok")), PreparedEvent(UpgradeBuildingEvent::CANCEL_UPGRADE, {id})}};
    // It closes by itself when there is nothing left to cancel.
    const std::vector<EventType<>> closing{ModelUpdateEvent::BUILDING_UPGRADE_JOBS_UPDATED};
    showWindow<GenericPromptWindowParams>(*bus, 600, 180, i18n("ui.window.prompt.cancelbuildingupgrade"),
                                          answers, closing);
}

// --- New buildings

void ConstructBuildingCommand::execute(const ConstructBuildingEvent& event, std::string_view type) {
    using E = ConstructBuildingEvent;
    const auto cost = buildings->constructionCost(event.typeId);
    if (!cost) return;
    const PaidAs<E> ways[] = {{E::CONSTRUCT_SOFT_CURRENCY, withGold},
                              {E::CONSTRUCT_TOP_OFF_RESOURCES, withGems},
                              {E::CONSTRUCT_FINISH_ONGOING, finishingFirst},
                              {E::CONSTRUCT_TOP_OFF_RESOURCES_FINISH_ONGOING, withAll}};
    const auto way = std::ranges::find_if(ways, [&](const PaidAs<E>& one) { return one.type.name == type; });
    // While the question is open, the building stays where the player has put it.
    const Answers answers{{E::CONSTRUCT_TOP_OFF_RESOURCES, event},
                          {E::CONSTRUCT_FINISH_ONGOING, event},
                          {E::CONSTRUCT_TOP_OFF_RESOURCES_FINISH_ONGOING, event}};
    if (way == ways && !mayBeginAtOnce(*cost, buildings->ongoingJob(), answers)) return;
    if (canPay(*cost, way->payment, buildings->ongoingJob()))
        buildings->constructBuilding(event.typeId, event.parcelPosition, way->payment);
    context().get<CoreManager>().exitBuildMode();
}

// --- Mines

void HarvestResourcesCommand::execute(const HarvestResourcesEvent& event) {
    const UserInfo& user = context().get<UserInfo>();
    if (user.gold() >= user.totalResourceCapacity) {
        dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.orecapacityfull")});
    } else {
        buildings->harvestResources(event.instanceId);
        context().get<CoreManager>().harvestResources(event.instanceId);
    }
    buildings->updateBuildingOverlayViewState(event.instanceId);
}
