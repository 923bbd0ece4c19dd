#pragma once

#include <vector>

#include "game/buildings/HomeBuildingManager.h"
#include "game/windows/DurationView.h"
#include "ui/InfoRows.h"
#include "ui/windows/GenericWindow.h"

class DomainInfo;
struct CityInfo;

class BuildingInfoWindow;
struct BuildingInfoWindowParams : WindowParamsOf<BuildingInfoWindow, BuildingInfoWindowParams> {
    // An upgrade that unlocks something needs more room. The type serves if the city has no such building.
    BuildingInfoWindowParams(int building, bool upgrades, bool unlocks, int type = -1)
        : WindowParamsOf(upgrades && unlocks ? 770 : 650, 480),
          instanceId(building),
          typeId(type),
          isUpgrade(upgrades) {}
    int instanceId, typeId;  // nothing opens it for a type alone
    bool isUpgrade;
};

// A building's picture, purpose and values. Before an upgrade it also tells what the next level adds, unlocks
// and costs, or what it still needs.
class BuildingInfoWindow : public GenericWindow {
public:
    explicit BuildingInfoWindow(std::shared_ptr<const BuildingInfoWindowParams> params)
        : GenericWindow(params), building_(std::move(params)) {}

    int instanceId() const { return building_->instanceId; }
    int typeId() const { return building_->typeId; }
    bool isUpgrade() const { return building_->isUpgrade; }

    void showBuilding(const BuildingInfo& building, const BuildingTypeDIO& type);
    void showUpgrade(double seconds, int cost, const CityRules::Requirements& requirements);
    void showUnlockedItems(const std::vector<UnlockedItem>& items);
    Signal<const UnlockedItem&, const velum::DisplayObject&> unlockedItemTapped;  // and where it is shown
    // None in the info window.
    MPButton* upgradeButton() const { return upgrade_.get(); }
    MPButton* agreeingButton() const override {
        return upgrade_ && upgrade_->isVisible() ? upgrade_.get() : nullptr;
    }
    // None without a tower.
    velum::DisplayObject* damageBar() const { return damage_; }

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    template <class Row>
    Row& addRow(std::shared_ptr<Row> row, const Comparison& values);
    velum::DisplayObject& addBar(const std::string& name, const std::string& icon, const Comparison& values);
    void addSpecificRows(const std::vector<BuildingSpecificInfoType>& kinds,
                         const BuildingSpecificInfoMap& infos);
    Comparison valuesOf(const PerLevel& values, double factor = 1) const;

    std::shared_ptr<const BuildingInfoWindowParams> building_;
    int level_ = 0, next_ = 0, most_ = 0;
    double pictureScale_ = 1;

    std::shared_ptr<velum::Container> picture_, rows_, unlocked_;
    std::shared_ptr<FrameView> stats_;
    std::shared_ptr<MPTextField> description_, warning_;
    velum::DisplayObject* damage_ = nullptr;
    std::shared_ptr<DurationView> duration_;
    std::shared_ptr<velum::DisplayObject> warningBand_;
    std::shared_ptr<LargeButton> upgrade_;
};

class BuildingInfoWindowMediator : public GenericWindowMediator<BuildingInfoWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void showUpgrade(const BuildingInfo& building, const BuildingTypeDIO& type);

    Needs<HomeBuildingManager> buildings{this};
    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
};
