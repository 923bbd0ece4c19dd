#include "city/BuildingInteractive.h"

#include <utility>

#include "base/Numbers.h"
#include "city/BuildingData.h"
#include "city/BuildingViewManager.h"
#include "city/CanvasGameRoot.h"
#include "city/CityCanvasInteraction.h"
#include "city/CityEvents.h"
#include "city/FieldManager.h"
#include "city/Grids.h"
#include "city/MorakiNotifier.h"
#include "city/SoundPlayer.h"

void BuildingInteractive::bind() {
    BaseInteractive::bind();
    canvasRoot_ = static_cast<CanvasGameRoot*>(ownerSprite->gameRoot);
    data_ = owner()->get<BuildingData>();
    view_ = owner()->get<BuildingViewManager>();
}

IntPoint BuildingInteractive::cell() const {
    return {toInt32(ownerSprite->position->point->x), toInt32(ownerSprite->position->point->y)};
}

// True if some of its cells lie outside of the table.
bool BuildingInteractive::mark(bool marked) {
    FieldManager& ground = *canvasRoot_->fieldManager();
    const IntPoint at = cell();
    if (marked) return ground.markBuilding(at.x, at.y, data_->dio->baseSize, *ownerSprite);
    ground.unmarkBuilding(at.x, at.y, data_->dio->baseSize, *ownerSprite);
    return false;
}

void BuildingInteractive::tellOverlay() const {
    canvasRoot_->notifier->notify(BuildingOverlayViewEvent::MOVE_OVERLAY_VIEWS, {data_->info->instanceId});
}

void BuildingInteractive::playSound() const {
    canvasRoot_->soundManager->play(SceneSound::CITY_BUILDING_SELECTMOVE);
}

// --- Selecting

void BuildingInteractive::onClick(bool isCanvasCall) {
    if (isSelected_) return;
    const bool isFullMine =
        data_->info->overlayStateInfo.state == BuildingOverlayStateType::HARVEST_MINE_INDICATOR;
    if (isFullMine && !silhouette) {
        canvasRoot_->notifier->notify(HarvestResourcesEvent::HARVEST, {data_->info->instanceId});
        return;
    }
    if (!silhouette && !canvasRoot_->tutorialLimits->buildingInteractiveEnabled) return;

    selection_ = view_->mainSpriteHolder->filter->applyFilterEffect(FilterManager::BLINK_BLACK);
    view_->popBuilding();
    view_->showArrows(true);
    view_->showRange(true);
    collided_ = outOfCity_ = false;
    isSelected_ = true;
    if (!silhouette)
        canvasRoot_->notifier->notify(CanvasPreSelectEvent::CANVAS_PRE_SELECT, {data_->info->instanceId});
    if (isCanvasCall) playSound();
}

void BuildingInteractive::hideSelection() {
    if (selection_) std::exchange(selection_, nullptr)->removeFilterFromAllMembers();
    view_->showArrows(false);
    view_->showRange(false);
}

void BuildingInteractive::unSelect() {
    isSelected_ = false;
    hideSelection();
    if (std::exchange(isInTheAir_, false) || isAtBadPlace()) {
        goBack();
        view_->showBuildingFloor(!silhouette);
        canvasRoot_->city->get<Grids>()->placeHolderModeOff();
    }
    canvasRoot_->notifier->notify(BuildingOptionsEvent::CLOSE);
    tellOverlay();
}

void BuildingInteractive::putWhereRecorded() {
    if (unanswered_ > 0) --unanswered_;
    grabbedPoint_ = {toInt32(data_->info->position.x), toInt32(data_->info->position.y)};
    // The player is busy with it, or has already moved it on: then this only says where it would go back to.
    if (unanswered_ > 0 || isInTheAir_ || isAtBadPlace() || cell() == grabbedPoint_) return;
    goBack();
    view_->showBuildingFloor(true);
    tellOverlay();
}

void BuildingInteractive::goBack() {
    mark(false);
    ownerSprite->position->move(grabbedPoint_.x, grabbedPoint_.y);
    mark(true);
    checkCollisionAndOutOfCity();
}

void BuildingInteractive::clearSilhouette() {
    hideSelection();
    mark(false);
}

// --- Moving

void BuildingInteractive::grabbed() {
    mark(false);
    isInTheAir_ = true;
    if (!isAtBadPlace()) grabbedPoint_ = cell();
    canvasRoot_->city->get<Grids>()->placeHolderModeOn(*data_);
}

void BuildingInteractive::moveTo(int x, int y) {
    if (cell() == IntPoint{x, y}) return;
    ownerSprite->position->move(x, y);
    moved();
}

void BuildingInteractive::moved() {
    view_->showBuildingFloor(false);
    tellOverlay();
    checkCollisionAndOutOfCity();
    canvasRoot_->city->get<Grids>()->paintTiles(cell(), isAtBadPlace());
}

void BuildingInteractive::checkCollisionAndOutOfCity() {
    const bool wasBad = isAtBadPlace();
    const IntPoint at = cell();
    collided_ = canvasRoot_->fieldManager()->checkCollision(at.x, at.y, *data_);
    outOfCity_ = FieldManager::checkOutOfCity(at.x, at.y, data_->dio->baseSize);
    tint(collided_, collision_);
    tint(outOfCity_, outside_);
    if (isAtBadPlace() != wasBad)
        canvasRoot_->notifier->notify(wasBad ? CanvasOptionsPanelEvent::ENABLE_OK_BUTTON
                                             : CanvasOptionsPanelEvent::DISABLE_OK_BUTTON);
}

void BuildingInteractive::tint(bool wanted, Filter& filter) {
    if (wanted && !filter) filter = view_->mainSpriteHolder->filter->applyFilterRGBA(0xFF9999FF);
    if (!wanted && filter) std::exchange(filter, nullptr)->removeFilterFromAllMembers();
}

void BuildingInteractive::drop() {
    isInTheAir_ = false;
    const bool isLost = mark(true);
    if (isLost && silhouette) {
        goBack();
        moved();
    } else if (isLost) {
        static_cast<CityCanvasInteraction&>(canvasRoot_->interaction()).updateGrabbedBuilding(nullptr);
    }
    checkCollisionAndOutOfCity();
    if (!isAtBadPlace() && !silhouette) {
        const IntPoint at = cell();
        ++unanswered_;
        canvasRoot_->notifier->notify(MoveBuildingEvent::MOVE, {data_->info->instanceId, at.x, at.y});
        tellOverlay();
        view_->showBuildingFloor(true);
        view_->popBuilding();
        canvasRoot_->city->get<Grids>()->placeHolderModeOff();
    }
    playSound();
}
