#include "game/tutorial/TutorialGuide.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "city/BuildingData.h"
#include "city/CityEvents.h"
#include "city/CoreManager.h"
#include "city/TutorialLimits.h"
#include "data/BuildingTypeInfo.h"
#include "data/TypeIds.h"
#include "game/attack/AttackEvents.h"
#include "game/attack/BattleRequests.h"
#include "game/buildings/HomeBuildingManager.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "game/session/EnterNameWindow.h"
#include "game/tutorial/TutorialEvents.h"
#include "game/tutorial/TutorialScreen.h"
#include "moraki/GameSprite.h"
#include "state/BattleEvents.h"
#include "state/GlobalInfo.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"

namespace {

double now() {
    return static_cast<double>(theClock().now());
}

constexpr double patience = 5000;  // ms, with the server

}  // namespace

void TutorialGuide::start() {
    connections_ += bus->listen(TutorialTriggerEvent::POSE_LAYER_TRIGGERED, [this] { poseTapped_ = true; });
    connections_ += bus->listen(ModelUpdateEvent::NAME_UPDATED, [this] { renamed_ = true; });
    connections_ += bus->listen(BuildModeEvent::FINISHED, [this] { placeConfirmed_ = now(); });
    connections_ += bus->listen(DeployTargetEvent::CHOSEN,
                                [this](const DeployTargetEvent& event) { deployTarget_ = event.deployId; });
    connections_ += bus->listen(DeploymentEvent::DEPLOYED, [this](const DeploymentEvent& event) {
        lastDeployed_ = *event.deployment.deployType;
        lastDeployment_ = now();
        deployed_.insert(lastDeployed_);
        anyPlace_.reset();
    });
    connections_ += bus->listen(StartBattleEvent::STARTED, [this] { energyShortages_ = 0; });
    connections_ += bus->listen(UIAnimationEvent::ENERGY_ANIMATED, [this] { ++energyShortages_; });
}

// --- What the step waits for

bool TutorialGuide::isSo(Condition condition, const TutorialStep& step) const {
    const TutorialScreen screen;
    const GameModeType mode = global->gameMode;
    const bool academyBegun = mode == GameModeType::NORMAL && stands(BuildingTypeInfo::TROOP_ACADEMY, 0);
    switch (condition) {
        case Condition::none:
            return true;
        case Condition::never:
            return false;
        case Condition::poseTapped:
            return poseTapped_;
        case Condition::timeIsUp:
            return begun_ == step.id && now() >= due_;
        case Condition::searching:
            return mode == GameModeType::BATTLE || requests->isUnderWay();
        case Condition::inBattle:
            return mode == GameModeType::BATTLE;
        case Condition::deployed:
            return deployed_.contains(step.whom);
        case Condition::chosen:
            return deployTarget_ == step.whom || deployed_.contains(step.whom);
        case Condition::battleOver:
            return attack->stage == AttackInfo::Stage::booked;
        case Condition::atHome:
            return mode == GameModeType::NORMAL;
        case Condition::named:
            return renamed_;
        case Condition::buildMenuOpen:
            return academyBegun || screen.hasBuildMenu();
        case Condition::placingBuilding:
            return academyBegun || screen.isPlacingBuilding();
        case Condition::placeConfirmed:
            return academyBegun || now() - placeConfirmed_ < patience;
        case Condition::academyBegun:
            return academyBegun;
        case Condition::academyBuilt:
            return academyBegun && stands(BuildingTypeInfo::TROOP_ACADEMY, 1);
        case Condition::towerSelected: {
            const GameSprite* selected = scene->getSelectedBuilding();
            return selected && selected->get<BuildingData>()->dio->id == BuildingTypeInfo::TOWER;
        }
        case Condition::towerWindowOpen:
            return screen.hasTowerWindow();
    }
    return false;
}

bool TutorialGuide::stands(int buildingTypeId, int level) const {
    const auto building = city->basic.getBuildingInfoByTypeId(buildingTypeId);
    return building && building->level >= level;
}

// --- What the player sees and may do

void TutorialGuide::show(const TutorialStep& step, unsigned hudParts) {
    const bool isInBattle = global->gameMode == GameModeType::BATTLE;
    if (step.inBattle == isInBattle) bus->dispatch(TutorialVisibleItemsEvent::VISIBLE_ITEMS, {hudParts});
    limit(step);
    if (!isItsMoment(step)) return stopPointing();
    if (begun_ != step.id) begin(step);
    point(step);
    keepInSight(step);
    act(step);
}

void TutorialGuide::limit(const TutorialStep& step) {
    if (limits->mandatoryTutorialCompleted) return;
    limits->deploymentEnabled = step.may == TutorialStep::Freedom::deploy;
    limits->buildButtonEnabled = step.may == TutorialStep::Freedom::build;
    limits->buildingInteractiveEnabled = false;
    limits->buildingOptionsStay = step.does == TutorialStep::Deed::selectAcademy;
}

void TutorialGuide::allowEverything() {
    limits->deploymentEnabled = limits->buildButtonEnabled = limits->buildingInteractiveEnabled = true;
    limits->buildingOptionsStay = false;
    bus->dispatch(TutorialVisibleItemsEvent::VISIBLE_ITEMS);
}

// Nobody reads behind a curtain. In battle the time runs while it still opens.
bool TutorialGuide::isItsMoment(const TutorialStep& step) const {
    const TutorialScreen screen;
    if (step.inBattle) return global->gameMode == GameModeType::BATTLE && !(step.says && screen.isCovered());
    // What is taught later must not get in the way of what the player has in hand.
    const bool isBusy = limits->mandatoryTutorialCompleted && screen.hasWindows() && !screen.hasTowerWindow();
    const bool waitsForNews = step.says && news->hasUnlockedFeature();  // which is celebrated first
    return global->gameMode == GameModeType::NORMAL && !screen.isCovered() && !isBusy && !waitsForNews;
}

void TutorialGuide::begin(const TutorialStep& step) {
    begun_ = step.id;
    inSight_ = now();
    due_ = now() + step.seconds * 1000;
    if (step.camera)
        scene->zoomToCityCenterForTutorial(step.camera->at.x, step.camera->at.y, step.camera->scale);
    if (step.notice) bus->dispatch(UINotificationEvent::SHOW_STATIC_INFO, {i18n(step.notice)});
    if (step.says) bus->dispatch(TutorialUpdateLayerEvent::UPDATE_LAYER, {step.id});
}

void TutorialGuide::leave(const TutorialStep& step) {
    if (step.notice) bus->dispatch(UINotificationEvent::HIDE_STATIC_INFO);
    stopPointing();
    begun_ = 0;
    poseTapped_ = renamed_ = false;
    deployed_.clear();
}

// --- The arrow

void TutorialGuide::point(const TutorialStep& step) {
    using Target = TutorialStep::Target;
    const bool knowsHow = lastDeployed_ == step.whom && now() - lastDeployment_ < step.remindAfter * 1000;
    // Whoever runs out of energy has understood how it goes.
    const bool needsNoPlace = step.pointsAt == Target::anywhereOnField && energyShortages_ > 1;
    if (knowsHow || needsNoPlace || (step.inBattle && attack->isDecided())) return stopPointing();
    if (isToBeChosenFirst(step)) {
        TutorialStep choice = step;
        choice.pointsAt = Target::slot;
        choice.offset = {};
        return point(choice);
    }

    bus->dispatch(TutorialArrowEvent::ARROW, {placeOnField(step), step.pointsAt == Target::okButton});
    const TutorialMaskLayer::Arrow arrow{.offsetX = step.offset.x, .offsetY = step.offset.y};
    // Any other card of the menu would lead astray.
    bus->dispatch(TutorialMaskEvent::MASK,
                  {TutorialScreen().find(step), arrow, step.pointsAt == Target::academyCard});
}

// Whoever has moved the city away, or a building to where it cannot stand, would search for ever.
void TutorialGuide::keepInSight(const TutorialStep& step) {
    const bool isNeeded = !limits->mandatoryTutorialCompleted && step.until != Condition::never;
    const TutorialScreen screen;
    const bool waitsForPlace = step.pointsAt == TutorialStep::Target::okButton && !screen.sceneArrow();
    const auto lost = screen.lostArrow();
    if (!isNeeded || (!waitsForPlace && !lost)) inSight_ = now();
    if (now() - inSight_ < patience) return;
    inSight_ = now();
    if (lost) return scene->zoomToCityCenterForTutorial(lost->x, lost->y, 1.2);
    scene->exitBuildMode();
    scene->startBuildMode(BuildingTypeInfo::TROOP_ACADEMY);
}

// Whoever has used a skill since must choose the troop again before the field calls it.
bool TutorialGuide::isToBeChosenFirst(const TutorialStep& step) const {
    const bool isForField = step.pointsAt == TutorialStep::Target::field ||
                            step.pointsAt == TutorialStep::Target::anywhereOnField;
    return isForField && step.whom == UnitType::RANGER && deployTarget_ != step.whom;
}

void TutorialGuide::stopPointing() {
    bus->dispatch(TutorialArrowEvent::ARROW);
    bus->dispatch(TutorialMaskEvent::MASK);
}

std::optional<Point> TutorialGuide::placeOnField(const TutorialStep& step) {
    switch (step.pointsAt) {
        case TutorialStep::Target::field:
            return step.offset;
        case TutorialStep::Target::anywhereOnField:
            if (!anyPlace_) {
                const double x = NumberUtil::randRange(950, 1300), y = NumberUtil::randRange(-450, -50);
                anyPlace_ = {x, y};
            }
            return anyPlace_;
        case TutorialStep::Target::tower: {
            constexpr double above = 250;
            const auto& all = city->basic.buildings;
            // Nobody can enter it among the scaffolds.
            const auto tower = std::ranges::find_if(all, [this](const auto& one) {
                return one->buildingTypeId == BuildingTypeInfo::TOWER && !buildings->jobOf(one->instanceId);
            });
            const auto place = tower != all.end() ? scene->buildingPoint((*tower)->instanceId) : std::nullopt;
            return place ? std::optional(*place - Point{0, above}) : std::nullopt;
        }
        default:
            return {};
    }
}

// --- What the program does by itself

void TutorialGuide::act(const TutorialStep& step) {
    if (TutorialScreen().hasWindows()) return;
    switch (step.does) {
        case TutorialStep::Deed::none:
            return;
        case TutorialStep::Deed::search:
            return search();
        case TutorialStep::Deed::askForName:
            return bus->dispatch(WindowEvent::SHOW, {std::make_shared<EnterNameWindowParams>(), true});
        case TutorialStep::Deed::selectAcademy:
            return selectAcademy();
        case TutorialStep::Deed::unselect:
            scene->unselectBuilding();
            return bus->dispatch(BuildingOptionsEvent::CLOSE);
    }
}

// After a refusal the player has time to read why.
void TutorialGuide::search() {
    if (now() - lastSearch_ < patience) return;
    lastSearch_ = now();
    bus->dispatch(RequestTargetEvent::PVP, {.checkVigor = true});
}

// Its button stands beside it only while it is selected.
void TutorialGuide::selectAcademy() {
    const auto academy = city->basic.getBuildingInfoByTypeId(BuildingTypeInfo::TROOP_ACADEMY);
    if (!academy || scene->getSelectedBuilding() || TutorialScreen().hasBuildingOptions()) return;
    limits->buildingInteractiveEnabled = true;
    scene->selectBuilding(academy->instanceId);
    limits->buildingInteractiveEnabled = false;
}
