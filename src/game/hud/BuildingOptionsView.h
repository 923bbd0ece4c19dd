#pragma once

#include <vector>

#include "city/CityEvents.h"
#include "context/Command.h"
#include "game/buildings/HomeBuildingManager.h"
#include "ui/MPButton.h"
#include "ui/TextFields.h"

// What the player can do with a building of the home city.
enum class BuildingAction { info, upgrade, collect, cancel, finishNow, enter };

// The picture on the way into a building of that type.
std::string iconOfEntrance(int buildingTypeId);

// The caption of the selected building and a row of buttons that act on it.
class BuildingOptionsView : public MPSprite {
public:
    BuildingOptionsView(const BuildingInfo& building, const std::string& caption,
                        const std::vector<BuildingAction>& actions);

    int instanceId() const { return instanceId_; }
    Signal<BuildingAction> chosen;
    // None if the building has no such option now.
    MPButton* button(BuildingAction action) const;
    void updateFinishNowPrice(int gems);

protected:
    void drawLayout() override;

private:
    struct Option {
        BuildingAction action;
        std::shared_ptr<MPButton> button;
    };
    int instanceId_;
    std::shared_ptr<MPTextField> caption_, price_;
    std::vector<Option> options_;
};

struct ShowBuildingOptionsEvent {
    std::shared_ptr<BuildingOptionsView> view;

    static const EventType<ShowBuildingOptionsEvent> SHOW;
};
inline constexpr EventType<ShowBuildingOptionsEvent> ShowBuildingOptionsEvent::SHOW{"buildingOptionsShow"};

// Each choice but the harvest ends the selection, and with it the options.
class BuildingOptionsViewMediator : public Mediator<BuildingOptionsView> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void refresh();
    void act(BuildingAction action);
    // What can be hurried here: works on the building, or else what is trained in it. None if nothing goes
    // on.
    const JobTime* job() const;
    const StatUpgradeJob* statJob() const;

    Needs<HomeBuildingManager> buildings{this};
};

// The scene may select a building; and once it is selected, its options are shown.
class CanvasPreSelectBuildingCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const CanvasPreSelectEvent& event);
};
class CanvasSelectBuildingCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const CanvasSelectEvent& event);
};
