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
    SpritePart::bind();
    data_ = owner()->get<BuildingData>();
    view_ = owner()->get<BuildingViewManager>();
}

FieldManager& BuildingInteractive::ground() const {
    return *scene().fieldManager();
}

void BuildingInteractive::tellOverlay() const {
    scene().notifier->notify(BuildingOverlayViewEvent::MOVE_OVERLAY_VIEWS, {data_->info->instanceId});
}

void BuildingInteractive::playSound() const {
    scene().soundManager->play(SceneSound::CITY_BUILDING_SELECTMOVE);
}

// --- Selecting

void BuildingInteractive::onClick(bool isCanvasCall) {
    if (isSelected_) return;
    const bool isFullMine =
        data_->info->overlayStateInfo.state == BuildingOverlayStateType::HARVEST_MINE_INDICATOR;
    if (isFullMine && !silhouette) {
        scene().notifier->notify(HarvestResourcesEvent::HARVEST, {data_->info->instanceId});
        return;
    }
    if (!silhouette && !scene().tutorialLimits->buildingInteractiveEnabled) return;

    selection_ = view_->mainSpriteHolder->filter->applyFilterEffect(FilterManager::BLINK_BLACK);
    view_->popBuilding();
    view_->showArrows(true);
    view_->showRange(true);
    collided_ = outOfCity_ = false;
    isSelected_ = true;
    if (!silhouette)
        scene().notifier->notify(CanvasSelectEvent::CANVAS_SELECT, {data_->info->instanceId, isCanvasCall});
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
        scene().city->get<Grids>()->placeHolderModeOff();
    }
    scene().notifier->notify(BuildingOptionsEvent::CLOSE);
    tellOverlay();
}

void BuildingInteractive::putWhereRecorded() {
    if (unanswered_ > 0) --unanswered_;
    if (!FieldManager::isOnGround(data_->info->position)) return;
    grabbedPoint_ = {toInt32(data_->info->position.x), toInt32(data_->info->position.y)};
    // The player is busy with it, or has already moved it on: then this only says where it would go back to.
    if (unanswered_ > 0 || isInTheAir_ || isAtBadPlace() || data_->cell() == grabbedPoint_) return;
    goBack();
    view_->showBuildingFloor(true);
    tellOverlay();
}

void BuildingInteractive::goBack() {
    ground().unmarkBuilding(*data_);
    sprite()->position->move(grabbedPoint_.x, grabbedPoint_.y);
    ground().markBuilding(*data_);
    checkCollisionAndOutOfCity();
}

void BuildingInteractive::clearSilhouette() {
    hideSelection();
    ground().unmarkBuilding(*data_);
}

void BuildingInteractive::makeWayFor(const std::function<void()>& change) {
    // Whoever stands first on a field owns it, and that is the real building.
    if (!isInTheAir_) ground().unmarkBuilding(*data_);
    change();
    if (!isInTheAir_) ground().markBuilding(*data_);
    moved();
}

void BuildingInteractive::showAnew() {
    view_->hideMainAssets();
    view_->showMainAssets();
    for (const Filter& look : {selection_, collision_, outside_})
        if (look) {
            look->removeFilterFromAllMembers();
            view_->mainSpriteHolder->filter->addFilterNested(look);
        }
    if (isSelected_) view_->showRange(true);
}

// --- Moving

void BuildingInteractive::grabbed() {
    ground().unmarkBuilding(*data_);
    isInTheAir_ = true;
    if (!isAtBadPlace()) grabbedPoint_ = data_->cell();
    scene().city->get<Grids>()->placeHolderModeOn(*data_);
    scene().notifier->notify(BuildingOptionsEvent::MAKE_WAY, true);
}

void BuildingInteractive::moveTo(int x, int y) {
    if (data_->cell() == IntPoint{x, y}) return;
    sprite()->position->move(x, y);
    moved();
}

void BuildingInteractive::moved() {
    view_->showBuildingFloor(false);
    tellOverlay();
    checkCollisionAndOutOfCity();
    scene().city->get<Grids>()->paintTiles(data_->cell(), isAtBadPlace());
}

void BuildingInteractive::checkCollisionAndOutOfCity() {
    const bool wasBad = isAtBadPlace();
    const IntPoint at = data_->cell();
    collided_ = ground().checkCollision(at.x, at.y, *data_);
    outOfCity_ = FieldManager::checkOutOfCity(at.x, at.y, data_->dio->baseSize);
    tint(collided_, collision_);
    tint(outOfCity_, outside_);
    if (isAtBadPlace() != wasBad)
        scene().notifier->notify(wasBad ? CanvasOptionsPanelEvent::ENABLE_OK_BUTTON
                                        : CanvasOptionsPanelEvent::DISABLE_OK_BUTTON);
}

bool BuildingInteractive::lacksOnlyAGap() const {
    return collided_ && !outOfCity_ && ground().isOnFreeGround(*data_);
}

void BuildingInteractive::tint(bool wanted, Filter& filter) {
    if (wanted && !filter) filter = view_->mainSpriteHolder->filter->applyFilterRGBA(0xFF9999FF);
    if (!wanted && filter) std::exchange(filter, nullptr)->removeFilterFromAllMembers();
}

void BuildingInteractive::drop() {
    isInTheAir_ = false;
    const bool isLost = ground().markBuilding(*data_);
    if (isLost && silhouette) {
        goBack();
        moved();
    } else if (isLost) {
        static_cast<CityCanvasInteraction&>(scene().interaction()).updateGrabbedBuilding(nullptr);
    }
    checkCollisionAndOutOfCity();
    scene().notifier->notify(BuildingOptionsEvent::MAKE_WAY, isAtBadPlace());
    if (!isAtBadPlace() && !silhouette) {
        const IntPoint at = data_->cell();
        ++unanswered_;
        scene().notifier->notify(MoveBuildingEvent::MOVE, {data_->info->instanceId, at.x, at.y});
        tellOverlay();
        view_->showBuildingFloor(true);
        view_->popBuilding();
        scene().city->get<Grids>()->placeHolderModeOff();
    }
    playSound();
}
