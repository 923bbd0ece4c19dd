#include "city/WarehouseManager.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "data/SpecificInfo.h"
#include "state/UserInfo.h"

// --- One warehouse

int WarehouseViewManager::fillState(double ratio) {
    if (ratio <= 0.05) return 0;
    constexpr double limits[] = {0.3, 0.5, 0.7, 0.9};
    return 1 + static_cast<int>(std::upper_bound(std::begin(limits), std::end(limits), ratio) -
                                std::begin(limits));
}

void WarehouseViewManager::updateResourceFillState(double ratio) {
    static const std::vector<const char*> heaps[] = {{},
                                                     {"left"},
                                                     {"middle", "left"},
                                                     {"right", "middle", "left"},
                                                     {"top1", "right", "middle", "left"},
                                                     {"top2", "right", "middle", "left"}};
    const int state = fillState(ratio);
    if (!basePicture_ || state == resourceState_) return;
    resourceState_ = state;
    for (const auto& heap : std::exchange(ore_, {})) heap->destroy();
    // Each before the one that lies behind it.
    Point3 place = *basePicture_->position->point;
    place.z += 3;
    for (const char* heap : heaps[state]) {
        ore_.push_back(addToBody(std::string("warehouse_ore_") + heap, place));
        place.z += 0.1;
    }
}

double WarehouseViewManager::ownCapacity() const {
    const SpecificInfo* capacity =
        data->dio->buildingSpecificInfo.find(BuildingSpecificInfoType::RESOURCE_STORAGE_CAPACITIES);
    return capacity ? capacity->value[data->info->level] : 0;
}

WarehouseManager* WarehouseViewManager::manager() const {
    return scene().city ? scene().city->get<WarehouseManager>() : nullptr;
}

void WarehouseViewManager::addParts() {
    basePicture_ = hold(mainSpriteHolder->gameSpriteChildren().front());
    if (!silhouette) manager()->addWarehouse(*this);
}

void WarehouseViewManager::partsGone() {
    basePicture_ = nullptr;
    ore_.clear();
    resourceState_ = 0;
}

void WarehouseViewManager::destroy() {
    if (WarehouseManager* all = initialized ? manager() : nullptr) all->removeWarehouse(*this);
    BuildingViewManager::destroy();
}

// --- All of them

void WarehouseManager::addWarehouse(WarehouseViewManager& warehouse) {
    if (std::find(warehouses_.begin(), warehouses_.end(), &warehouse) == warehouses_.end())
        warehouses_.push_back(&warehouse);
    updateResourceAmounts();
}

void WarehouseManager::updateResourceAmounts() {
    if (!owner()) return;
    double gold = scene().userInfo->gold();
    const double share =
        warehouses_.empty() ? 0 : headquartersCapacity_ / static_cast<double>(warehouses_.size());
    for (WarehouseViewManager* warehouse : warehouses_) {
        const double capacity = warehouse->ownCapacity() + share;
        const double amount = std::clamp(gold, 0.0, capacity);
        gold -= amount;
        warehouse->updateResourceFillState(capacity > 0 ? amount / capacity : 0);
    }
}
