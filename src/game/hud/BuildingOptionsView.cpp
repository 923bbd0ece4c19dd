#include "game/hud/BuildingOptionsView.h"

#include <algorithm>

#include "base/i18n.h"
#include "city/CityCanvasInteraction.h"
#include "city/CoreManager.h"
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

// --- BuildingOptionsView

BuildingOptionsView::BuildingOptionsView(const BuildingInfo& building, const std::string& caption,
                                         const std::vector<BuildingAction>& actions)
    : instanceId_(building.instanceId),
      caption_(createAndAddTextField(*this, 475, getTextFormat(32, velum::TextAlign::center), caption)) {
    caption_->setTouchable(false);
    for (const BuildingAction action : actions) {
        const std::string icon = iconOf(action, building.buildingTypeId);
        const double raised = action == BuildingAction::finishNow ? -10 : 0;
        auto button = createAndAddMainframeButton(*this, {"MFBigGrayButtonBg", icon, 0, raised});
        button->triggered.add([this, action] { chosen.dispatch(action); });
        button->setName(icon);
        options_.push_back({action, button});
    }
    if (MPButton* finish = button(BuildingAction::finishNow)) {
        auto gem = finish->addChild(getDisplayObject("MFDiamond"));
        gem->setScale(0.6);
        gem->setPosition(68, 72);
        gem->setTouchable(false);
        price_ = createAndAddTextField(*finish, 62, getTextFormat(24, velum::TextAlign::right));
        price_->setPosition(4, 70);
        price_->setTouchable(false);
    }
    validateLayout();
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

namespace {

// There is something to choose from once the army has grown.
void enterHeadquarters(EventBus& bus, const HomeCityInfo& home) {
    if (!home.activeHero) return;
    const auto heroes = std::ranges::count_if(home.heroes, [](const auto& hero) { return hero->unlocked; });
    if (home.spells.size() + home.troops.size() > 3 || heroes > 1)
        return showWindow<HeadquartersWindowParams>(bus);
    bus.dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.enterbuilding.citycenter")});
}

void enter(EventBus& bus, const BuildingInfo& building, const HomeCityInfo& home) {
    switch (building.buildingTypeId) {
        case BuildingTypeInfo::CITY_CENTER:
            return enterHeadquarters(bus, home);
        case BuildingTypeInfo::HALL_OF_HEROES:
            return showWindow<HallOfHeroesWindowParams>(bus);
        case BuildingTypeInfo::TROOP_ACADEMY:
            return showWindow<AcademyWindowParams>(bus, StatOwnerType::TROOP);
        case BuildingTypeInfo::SPELL_FACTORY:
            return showWindow<AcademyWindowParams>(bus, StatOwnerType::SPELL);
        case BuildingTypeInfo::TOWER:
            return showWindow<TowerSelectWindowParams>(bus, building.instanceId);
        default:
            return;
    }
}

// Not every house has something inside.
bool canBeEntered(const BuildingInfo& building) {
    constexpr int open[] = {BuildingTypeInfo::CITY_CENTER, BuildingTypeInfo::HALL_OF_HEROES,
                            BuildingTypeInfo::TROOP_ACADEMY, BuildingTypeInfo::SPELL_FACTORY,
                            BuildingTypeInfo::TOWER};
    return std::ranges::count(open, building.buildingTypeId) > 0;
}

}  // namespace

void BuildingOptionsViewMediator::start() {
    listen(view.chosen, [this](BuildingAction action) { act(action); });
    listen(GameTickEvent::TICK, [this] { refresh(); });
    listen(ModelUpdateEvent::RESOURCES_UPDATED, [this] { refresh(); });
    refresh();
}

void BuildingOptionsViewMediator::refresh() {
    const int id = view.instanceId();
    if (view.button(BuildingAction::finishNow)) {
        const JobTime* running = job();
        if (!running) return context().get<CoreManager>().unselectBuilding();
        view.updateFinishNowPrice(running->hardCurrencyToFinish());
    }
    if (MPButton* collect = view.button(BuildingAction::collect)) {
        const auto mine = context().get<CityInfo>().basic.getBuildingInfoByInstanceId(id);
        if (mine && mine->unharvestedResource) collect->setEnabled(*mine->unharvestedResource >= 1);
    }
}

const JobTime* BuildingOptionsViewMediator::job() const {
    const JobTime* works = buildings->jobOf(view.instanceId());
    return works || !statJob() ? works : &statJob()->time;
}
const StatUpgradeJob* BuildingOptionsViewMediator::statJob() const {
    const auto building = context().get<CityInfo>().basic.getBuildingInfoByInstanceId(view.instanceId());
    return building ? context().get<StatManager>().jobIn(building->buildingTypeId) : nullptr;
}

void BuildingOptionsViewMediator::act(BuildingAction action) {
    const int id = view.instanceId();
    const auto building = context().get<CityInfo>().basic.getBuildingInfoByInstanceId(id);
    if (!building) return;
    const StatUpgradeJob* trained = buildings->jobOf(id) ? nullptr : statJob();
    EventBus& events = *bus;
    HomeBuildingManager& home = *buildings;
    const HomeCityInfo& city = context().get<CityInfo>().home;
    if (action == BuildingAction::collect) return events.dispatch(HarvestResourcesEvent::HARVEST, {id});
    // This view and its mediator end here.
    context().get<CoreManager>().unselectBuilding();
    switch (action) {
        case BuildingAction::info:
            return showWindow<BuildingInfoWindowParams>(events, id, false, false);
        case BuildingAction::upgrade: {
            const bool unlocks = !home.getUnlockedItems(building->buildingTypeId, id).empty();
            return showWindow<BuildingInfoWindowParams>(events, id, true, unlocks);
        }
        case BuildingAction::cancel:
            if (home.getTowerChangeJobByInstanceId(id)) return home.cancelTowerChangeJob(id);
            return events.dispatch(UpgradeBuildingEvent::PROMPT_CANCEL_UPGRADE, {id});
        case BuildingAction::finishNow:
            if (trained)
                return events.dispatch(UpgradeStatEvent::PROMPT_FINISH_UPGRADE, {trained->statIdentity});
            return events.dispatch(UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE, {id});
        case BuildingAction::enter:
            return enter(events, *building, city);
        case BuildingAction::collect:
            return;
    }
}

// --- Selection

void CanvasPreSelectBuildingCommand::execute(const CanvasPreSelectEvent& event) {
    if (CanvasGameRoot* scene = context().get<GameRootHolder>().gameRoot())
        scene->interaction().selectBuilding(event.instanceId);
}

void CanvasSelectBuildingCommand::execute(const CanvasSelectEvent& event) {
    const auto building = context().get<CityInfo>().basic.getBuildingInfoByInstanceId(event.instanceId);
    const BuildingTypeDIO* type =
        building ? context().get<DomainInfo>().getBuilding(building->buildingTypeId) : nullptr;
    if (!type) return;

    using enum BuildingAction;
    std::vector<BuildingAction> actions;
    if (context().get<HomeBuildingManager>().jobOf(event.instanceId)) {
        actions = {cancel, finishNow};
        // Heroes train and leave among the scaffolds.
        if (type->id == BuildingTypeInfo::HALL_OF_HEROES || type->id == BuildingTypeInfo::CITY_CENTER)
            actions.push_back(enter);
    } else if (context().get<StatManager>().jobIn(type->id)) {
        actions = {info, finishNow, enter};
    } else {
        actions = {info};
        if (building->level < type->maxLevel) actions.push_back(upgrade);
        if (canBeEntered(*building)) actions.push_back(enter);
    }
    if (type->id == BuildingTypeInfo::RESOURCE_PRODUCER) actions.push_back(collect);

    const std::string name = buildingName(*building);
    const std::string caption =
        type->maxLevel > 1 ? i18n2("ui.window.buildinginfo.header", name, std::to_string(building->level))
                           : name;
    dispatch(ShowBuildingOptionsEvent::SHOW,
             {std::make_shared<BuildingOptionsView>(*building, caption, actions)});
}
