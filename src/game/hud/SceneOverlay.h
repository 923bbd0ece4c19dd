#pragma once

#include <map>

#include "context/Mediator.h"
#include "game/buildings/HomeBuildingManager.h"
#include "state/BuildingOverlayStateType.h"
#include "ui/MPButton.h"
#include "ui/ProgressBars.h"
#include "ui/Slots.h"

// What hangs over a building, by the state it tells of. All sizes are those of the scene.
class BuildingSignView : public MPSprite {
public:
    explicit BuildingSignView(int buildingInstance) : instanceId(buildingInstance) {}
    const int instanceId;
};

// How far a running work has come.
class WorkSignView : public BuildingSignView {
public:
    WorkSignView(int instanceId, std::shared_ptr<velum::DisplayObject> picture);
    void update(const JobTime& job);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<GenericSlotView> slot_;
    std::shared_ptr<velum::DisplayObject> picture_;
    std::shared_ptr<OverlayProgressBar> bar_;
};

// A tall box with an icon that asks for a tap.
class IndicatorView : public BuildingSignView {
public:
    struct Look {
        std::string backgroundAssetId, iconAssetId;
        double iconHeight;
        double iconTop;
    };
    IndicatorView(int instanceId, const Look& look);

protected:
    void drawLayout() override;

private:
    double iconTop_;
    std::shared_ptr<velum::DisplayObject> light_, box_, icon_;
};

// The two buttons over a building that is being placed.
class CanvasOptionsPanel : public MPSprite {
public:
    CanvasOptionsPanel();
    void placeOver(Point building);

    const std::shared_ptr<MPRigidButton> cancelButton, okButton;

protected:
    void drawLayout() override;
};

// Lies over the scene and moves with its camera.
class SceneOverlay : public MPSprite {
public:
    void showSign(std::shared_ptr<BuildingSignView> sign, Point at);
    void moveSign(int instanceId, Point at);
    void removeSign(int instanceId);
    void removeAllSigns();
    const std::map<int, std::shared_ptr<BuildingSignView>>& signs() const { return signs_; }

    CanvasOptionsPanel& showPanel();
    void closePanel();
    CanvasOptionsPanel* panel() const { return panel_.get(); }

private:
    std::map<int, std::shared_ptr<BuildingSignView>> signs_;
    std::shared_ptr<CanvasOptionsPanel> panel_;
};

class SceneOverlayMediator : public Mediator<SceneOverlay> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void showState(int instanceId, BuildingOverlayStateType state);
    std::shared_ptr<BuildingSignView> makeSign(const BuildingInfo& building, BuildingOverlayStateType state);
    std::shared_ptr<BuildingSignView> makeIndicator(const BuildingInfo& building,
                                                    BuildingOverlayStateType state);
    void moveSign(int instanceId);
    void updateWorks();
    void showAll();
    void clearAll();
    void listenToPlacing();

    Needs<CityInfo> city{this};
    Needs<HomeBuildingManager> buildings{this};
};
