#include "game/hud/BuildingOptionsView.h"

#include <algorithm>

#include "base/i18n.h"
#include "city/CityEvents.h"
#include "city/CoreManager.h"
#include "city/TutorialLimits.h"
#include "data/TypeIds.h"
#include "game/SleepUntilRefused.h"
#include "game/army/AcademyWindow.h"
#include "game/army/ArmyCommands.h"
#include "game/army/HeadquartersWindow.h"
#include "game/army/TowerWindows.h"
#include "game/buildings/BuildingCommands.h"
#include "game/buildings/BuildingInfoWindow.h"
#include "game/buildings/BuildingTexts.h"
#include "services/AssetRepository.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"
#include "wire/BuildingMessages.h"
#include "wire/TrainingMessages.h"

namespace {

using namespace UIComponentFactory;

std::string iconOf(BuildingAction action, int buildingTypeId) {
    switch (action) {
        case BuildingAction::info:
            return "Info";
        case BuildingAction::upgrade:
            return "Up";
        case BuildingAction::collect:
            return "Ore";
        case BuildingAction::cancel:
            return "Cancel";
        case BuildingAction::finishNow:
            return "finish";
        case BuildingAction::enter:
            return iconOfEntrance(buildingTypeId);
    }
    return {};
}

}  // namespace

std::string iconOfEntrance(int buildingTypeId) {
    switch (buildingTypeId) {
        case BuildingTypeInfo::CITY_CENTER:
            return "HeadquartersEnter";
        case BuildingTypeInfo::HALL_OF_HEROES:
            return "HallOfHeroesEnter";
        case BuildingTypeInfo::TROOP_ACADEMY:
            return "TroopAcademyEnter";
        case BuildingTypeInfo::SPELL_FACTORY:
            return "VarnLabEnter";
        case BuildingTypeInfo::TOWER:
            return "ChangeTowerEnter";
        default:
            return "Enter";
    }
}

namespace {

// Not every house has something inside. That of the alliance has a door, but nothing behind it yet.
bool canBeEntered(const BuildingInfo& building) {
    constexpr int open[] = {BuildingTypeInfo::CITY_CENTER,   BuildingTypeInfo::HALL_OF_HEROES,
                            BuildingTypeInfo::TROOP_ACADEMY, BuildingTypeInfo::SPELL_FACTORY,
                            BuildingTypeInfo::TOWER,         BuildingTypeInfo::ALLIANCE_BUILDING};
    return std::ranges::count(open, building.buildingTypeId) > 0;
}

}  // namespace

// --- BuildingOptionsView

BuildingOptionsView::BuildingOptionsView(int instanceId)
    : instanceId_(instanceId),
      caption_(createAndAddAutoSizingTextField(*this, 475, getTextFormat(32, velum::TextAlign::center))) {
    caption_->setTouchable(false);
}

void BuildingOptionsView::update(int buildingTypeId, const std::string& caption,
                                 const std::vector<BuildingAction>& actions) {
    caption_->setText(caption);
    if (!std::ranges::equal(options_, actions, {}, &Option::action)) {
        for (const Option& option : options_) removeChild(*option.button, true);
        options_.clear();
        price_ = nullptr;
        for (const BuildingAction action : actions) addButton(action, buildingTypeId);
    }
    validateLayout();
}

void BuildingOptionsView::addButton(BuildingAction action, int buildingTypeId) {
    const bool hasPrice = action == BuildingAction::finishNow;
    const std::string icon = iconOf(action, buildingTypeId);
    auto button = createAndAddMainframeButton(*this, {"MFBigGrayButtonBg", icon, 0, hasPrice ? -10.0 : 0.0});
    button->triggered.add([this, action] { chosen.dispatch(action); });
    button->setName(icon);
    options_.push_back({action, button});
    if (!hasPrice) return;
    auto gem = button->addChild(getDisplayObject("MFDiamond"));
    gem->setScale(0.6);
    gem->setPosition(68, 72);
    gem->setTouchable(false);
    price_ = createAndAddTextField(*button, 62, getTextFormat(24, velum::TextAlign::right));
    price_->setPosition(4, 70);
    price_->setTouchable(false);
}

MPButton* BuildingOptionsView::button(BuildingAction action) const {
    const auto found = std::ranges::find(options_, action, &Option::action);
    return found == options_.end() ? nullptr : found->button.get();
}

void BuildingOptionsView::updateFinishNowPrice(int gems) {
    if (price_) price_->setText(std::to_string(gems));
}

void BuildingOptionsView::drawLayout() {
    constexpr double gap = 10, rowTop = 40, buttonWidth = 100;
    const double stageWidth = velum::theVelum().stage().stageWidth();
    const double count = static_cast<double>(options_.size());
    double x = (stageWidth - count * buttonWidth - (count - 1) * gap) / 2;
    for (const Option& option : options_) {
        option.button->setPosition(x, rowTop);
        x += buttonWidth + gap;
    }
    caption_->setPosition(half(stageWidth - caption_->width()), 0);
}

// --- BuildingOptionsViewMediator

void BuildingOptionsViewMediator::start() {
    using namespace ModelUpdateEvent;
    listen(view.chosen, [this](BuildingAction action) { act(action); });
    listen(GameTickEvent::TICK, [this] { update(); });
    for (const auto& type : {RESOURCES_UPDATED, JOB_STARTED, BUILDING_UPGRADE_JOBS_UPDATED,
                             STAT_UPGRADE_JOBS_UPDATED, UNIT_UPGRADE_JOBS_UPDATED, BUILDING_TYPES_UPDATED})
        listen(type, [this] { update(); });
    listen(BuildingOverlayStateUpdated::BUILDING_OVERLAY_STATE_UPDATED,
           [this](const BuildingOverlayStateUpdated& event) {
               if (event.instanceId == view.instanceId()) update();
           });
    // In the lessons the bar stays after a tap.
    sleepUntilRefused<wire::FinishConstructionMessage, wire::FinishConstructionResponseMessage>(
        context(), connections_, [this] { return view.button(BuildingAction::finishNow); });
    update();
}

void BuildingOptionsViewMediator::update() {
    const auto building = city->basic.getBuildingInfoByInstanceId(view.instanceId());
    const BuildingTypeDIO* type = building ? domain->getBuilding(building->buildingTypeId) : nullptr;
    if (!type) return;
    view.update(type->id, buildingCaption(*building, *type), actionsOf(*building));

    if (const JobTime* work = workOf(*building)) view.updateFinishNowPrice(work->hardCurrencyToFinish());
    if (MPButton* stop = view.button(BuildingAction::cancel))
        stop->setEnabled(tutorial->mandatoryTutorialCompleted);
    if (MPButton* collect = view.button(BuildingAction::collect); collect && building->unharvestedResource)
        collect->setEnabled(*building->unharvestedResource >= 1);
}

// What a player would hurry: the building itself comes before those who learn in it.
const JobTime* BuildingOptionsViewMediator::workOf(const BuildingInfo& building) const {
    if (const JobTime* works = buildings->jobOf(building.instanceId)) return works;
    if (const UnitUpgradeJob* unit = units->jobIn(building.buildingTypeId)) return &unit->time;
    const StatUpgradeJob* training = stats->jobIn(building.buildingTypeId);
    return training ? &training->time : nullptr;
}

std::vector<BuildingAction> BuildingOptionsViewMediator::actionsOf(const BuildingInfo& building) const {
    using enum BuildingAction;
    const int type = building.buildingTypeId;
    std::vector<BuildingAction> actions;
    if (buildings->jobOf(building.instanceId)) {
        actions = {cancel, finishNow};
        // Heroes train and leave among the scaffolds.
        if (type == BuildingTypeInfo::HALL_OF_HEROES || type == BuildingTypeInfo::CITY_CENTER)
            actions.push_back(BuildingAction::enter);
    } else if (units->jobIn(type)) {
        actions = {cancel, finishNow};
    } else if (stats->jobIn(type)) {
        actions = {info, finishNow, BuildingAction::enter};
    } else {
        actions = {info};
        if (building.level < domain->getBuilding(type)->maxLevel) actions.push_back(upgrade);
        if (canBeEntered(building)) actions.push_back(BuildingAction::enter);
    }
    if (type == BuildingTypeInfo::RESOURCE_PRODUCER) actions.push_back(collect);
    return actions;
}

void BuildingOptionsViewMediator::act(BuildingAction action) {
    const int id = view.instanceId();
    const auto building = city->basic.getBuildingInfoByInstanceId(id);
    if (!building) return;
    // This takes the bar away. Gold is gathered in passing.
    if (action != BuildingAction::collect) scene->unselectBuilding();
    switch (action) {
        case BuildingAction::info:
            return showWindow<BuildingInfoWindowParams>(*bus, id, false, false);
        case BuildingAction::upgrade: {
            const bool unlocks = !buildings->getUnlockedItems(building->buildingTypeId, id).empty();
            return showWindow<BuildingInfoWindowParams>(*bus, id, true, unlocks);
        }
        case BuildingAction::cancel:
            return cancelWorkOf(*building);
        case BuildingAction::finishNow:
            return finishWorkOf(*building);
        case BuildingAction::enter:
            return enter(*building);
        case BuildingAction::collect:
            return dispatch(HarvestResourcesEvent::HARVEST, {id});
    }
}

// Nobody is asked about works that cost no building time.
void BuildingOptionsViewMediator::cancelWorkOf(const BuildingInfo& building) {
    const int id = building.instanceId;
    if (buildings->getTowerChangeJobByInstanceId(id)) return buildings->cancelTowerChangeJob(id);
    if (buildings->jobOf(id)) return dispatch(UpgradeBuildingEvent::PROMPT_CANCEL_UPGRADE, {id});
    if (const UnitUpgradeJob* unit = units->jobIn(building.buildingTypeId)) units->cancelJob(unit->typeId);
}

void BuildingOptionsViewMediator::finishWorkOf(const BuildingInfo& building) {
    const int type = building.buildingTypeId;
    if (buildings->jobOf(building.instanceId))
        dispatch(UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE, {building.instanceId});
    else if (const UnitUpgradeJob* unit = units->jobIn(type))
        dispatch(UpgradeUnitEvent::PROMPT_FINISH_UPGRADE, {unit->typeId});
    else if (const StatUpgradeJob* training = stats->jobIn(type))
        dispatch(UpgradeStatEvent::PROMPT_FINISH_UPGRADE, {training->statIdentity});
}

void BuildingOptionsViewMediator::enter(const BuildingInfo& building) {
    switch (building.buildingTypeId) {
        case BuildingTypeInfo::CITY_CENTER:
            return enterHeadquarters();
        case BuildingTypeInfo::HALL_OF_HEROES:
            return showWindow<HallOfHeroesWindowParams>(*bus);
        case BuildingTypeInfo::TROOP_ACADEMY:
            return showWindow<AcademyWindowParams>(*bus, StatOwnerType::TROOP);
        case BuildingTypeInfo::SPELL_FACTORY:
            return showWindow<AcademyWindowParams>(*bus, StatOwnerType::SPELL);
        case BuildingTypeInfo::TOWER:
            return showWindow<TowerSelectWindowParams>(*bus, building.instanceId);
        default:
            return;
    }
}

// There is something to choose from once the army has grown.
void BuildingOptionsViewMediator::enterHeadquarters() {
    const HomeCityInfo& home = city->home;
    if (!home.activeHero) return;
    const auto heroes = std::ranges::count_if(home.heroes, [](const auto& hero) { return hero->unlocked; });
    if (home.spells.size() + home.troops.size() > 3 || heroes > 1)
        return showWindow<HeadquartersWindowParams>(*bus);
    dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.enterbuilding.citycenter")});
}
