#pragma once

#include <vector>

#include "city/BuildingViewManager.h"
#include "city/Parts.h"

// A warehouse with its heaps of ore.
class WarehouseViewManager : public BuildingViewManager {
public:
    // Six looks, from empty to overflowing.
    static int fillState(double ratio);
    void updateResourceFillState(double ratio);
    int resourceState() const { return resourceState_; }

    double ownCapacity() const;

    void destroy() override;

protected:
    void addParts() override;
    void partsGone() override;

private:
    class WarehouseManager* manager() const;

    int resourceState_ = 0;
    std::shared_ptr<GameSprite> basePicture_;
    std::vector<std::shared_ptr<GameSprite>> ore_;
};

// Shows the player's gold. One warehouse after the other is filled, each with its own room and an equal share
// of the headquarters'.
class WarehouseManager : public ScenePart<Attribute> {
public:
    static constexpr ComponentKey<WarehouseManager> key{"WarehouseManager"};
    explicit WarehouseManager(double headquartersCapacity) : headquartersCapacity_(headquartersCapacity) {}

    void addWarehouse(WarehouseViewManager& warehouse);
    void removeWarehouse(WarehouseViewManager& warehouse) { std::erase(warehouses_, &warehouse); }
    void updateResourceAmounts();

private:
    const double headquartersCapacity_;
    std::vector<WarehouseViewManager*> warehouses_;  // in the order of their coming
};
