#pragma once

#include "data/DomainInfo.h"
#include "game/windows/CardListWindow.h"
#include "game/windows/DurationView.h"
#include "ui/InfoRows.h"

struct CityInfo;
class HomeBuildingManager;

// --- What a tower can be

class TowerWindow;
struct TowerSelectWindowParams : FullScreenWindowParamsOf<TowerWindow, TowerSelectWindowParams> {
    explicit TowerSelectWindowParams(int id) : instanceId(id) {}
    int instanceId;
};

struct TowerClassEntry : velum::ListItem {
    const TowerTypeDIO* towerDIO = nullptr;
    std::optional<PrerequisiteDIO> missing;  // the first building that does not stand yet
    bool isActive = false;                   // what the tower is now
};

class TowerSelectRenderer : public CardRenderer {
public:
    void setData(Item item) override;
};

// The classes side by side.
class TowerWindow : public CardListWindow<TowerSelectRenderer> {
public:
    using CardListWindow::CardListWindow;
    int towerInstanceId() const {
        return static_cast<const TowerSelectWindowParams*>(windowParams())->instanceId;
    }

protected:
    std::string headerText() const override;
};

class TowerWindowMediator : public GenericWindowMediator<TowerWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void choose(const TowerClassEntry& entry);

    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
};

// --- One of these classes, with its price

class ChangeTowerWindow;
struct ChangeTowerWindowParams : WindowParamsOf<ChangeTowerWindow, ChangeTowerWindowParams> {
    ChangeTowerWindowParams(int tower, int towerClass)
        : WindowParamsOf<ChangeTowerWindow, ChangeTowerWindowParams>(656, 459),
          instanceId(tower),
          towerClassId(towerClass) {}
    int instanceId, towerClassId;
};

// What would become better and what worse.
class ChangeTowerWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    const ChangeTowerWindowParams& params() const {
        return static_cast<const ChangeTowerWindowParams&>(*windowParams());
    }
    MPButton* agreeingButton() const override { return purchase_.get(); }
    // Its values at the tower's level, against those at the highest.
    void updateWithData(const BuildingTypeDIO& building, const TowerTypeDIO& tower, int level, int cost,
                        bool isActive);

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<velum::Container> picture_, rows_;
    std::shared_ptr<FrameView> stats_;
    std::shared_ptr<MPTextField> description_;
    std::shared_ptr<DurationView> duration_;
    std::shared_ptr<LargeButton> purchase_;
};

class ChangeTowerWindowMediator : public GenericWindowMediator<ChangeTowerWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    Needs<DomainInfo> domain{this};
    Needs<CityInfo> city{this};
    Needs<HomeBuildingManager> buildings{this};
};
