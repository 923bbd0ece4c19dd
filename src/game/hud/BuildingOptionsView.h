#pragma once

#include <vector>

#include "context/Mediator.h"
#include "game/army/UnitManager.h"
#include "game/buildings/HomeBuildingManager.h"
#include "ui/MPButton.h"
#include "ui/TextFields.h"

class CoreManager;
struct TutorialLimits;

// What the player can do with a building of the home city.
enum class BuildingAction { info, upgrade, collect, cancel, finishNow, enter };

// The picture on the way into a building of that type.
std::string iconOfEntrance(int buildingTypeId);

// The caption of the selected building and a row of buttons that act on it.
class BuildingOptionsView : public MPSprite {
public:
    explicit BuildingOptionsView(int instanceId);

    int instanceId() const { return instanceId_; }
    // The buttons are only made anew where others are needed: a finger may be on one of them.
    void update(int buildingTypeId, const std::string& caption, const std::vector<BuildingAction>& actions);
    void updateFinishNowPrice(int gems);
    // None if the building has no such option now.
    MPButton* button(BuildingAction action) const;
    Signal<BuildingAction> chosen;

protected:
    void drawLayout() override;

private:
    struct Option {
        BuildingAction action;
        std::shared_ptr<MPButton> button;
    };
    void addButton(BuildingAction action, int buildingTypeId);

    int instanceId_;
    std::shared_ptr<MPTextField> caption_, price_;
    std::vector<Option> options_;
};

// Offers what can be done now: while the building stays selected, works on it and in it begin and end.
class BuildingOptionsViewMediator : public Mediator<BuildingOptionsView> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void update();
    const JobTime* workOf(const BuildingInfo& building) const;  // null if nothing goes on
    std::vector<BuildingAction> actionsOf(const BuildingInfo& building) const;
    void act(BuildingAction action);
    void cancelWorkOf(const BuildingInfo& building);
    void finishWorkOf(const BuildingInfo& building);
    void enter(const BuildingInfo& building);
    void enterHeadquarters();

    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
    Needs<HomeBuildingManager> buildings{this};
    Needs<StatManager> stats{this};
    Needs<UnitManager> units{this};
    Needs<TutorialLimits> tutorial{this};
    Needs<CoreManager> scene{this};
};
