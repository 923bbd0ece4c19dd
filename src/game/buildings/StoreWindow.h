#pragma once

#include "data/CityRules.h"
#include "game/windows/CardListWindow.h"

class CoreManager;
class DomainInfo;

class StoreWindow;
struct StoreWindowParams : FullScreenWindowParamsOf<StoreWindow, StoreWindowParams> {};

// What a card of the build menu shows. The menu keeps the city as it was when it opened.
struct BuildMenuEntry : velum::ListItem {
    const BuildingTypeDIO* type = nullptr;
    const TowerTypeDIO* tower = nullptr;  // the class that a new tower starts with
    int built = 0, allowed = 0;
    std::optional<CityRules::Requirement> obstacle;  // to the next one
    bool infoVisible = false;                        // the card is turned over

    // Another building has to stand first.
    bool isLocked() const { return obstacle && obstacle->need == CityRules::Need::building; }
    bool isComplete() const { return obstacle && obstacle->need == CityRules::Need::site; }
};

// A building, what it costs and how long it takes, or why it cannot be built. Its back tells what it is for.
class BuildingMenuRenderer : public CardRenderer {
public:
    BuildingMenuRenderer();

    void setData(Item item) override;
    void turnOver();
    MPRigidButton& infoButton() const { return *info_; }

protected:
    void drawLayout() override;

private:
    void showFront(const BuildMenuEntry& entry);

    std::shared_ptr<MPTextField> count_, description_, buildTime_;
    std::shared_ptr<MPRigidButton> info_;
};

// Where each type stood when the menu was last open. Whoever builds one thing after the other finds every
// card in its place, although other types can be built by then.
struct BuildMenuOrder {
    std::vector<int> typeIds;
    std::int64_t asOf = 0;
};

// The build menu.
class StoreWindow : public CardListWindow<BuildingMenuRenderer> {
public:
    using CardListWindow::CardListWindow;
    // Scrolls to the card of a type and holds the list there. None if the type is not offered.
    BuildingMenuRenderer* getRendererByBuildingTypeId(int typeId);

protected:
    std::string headerText() const override;
};

class StoreWindowMediator : public GenericWindowMediator<StoreWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void putInOrder(std::vector<std::shared_ptr<BuildMenuEntry>>& entries) const;

    Needs<BuildMenuOrder> shown{this};
    Needs<CoreManager> scene{this};
    Needs<DomainInfo> domain{this};
};
