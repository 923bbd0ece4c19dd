#pragma once

#include <map>

#include "context/Mediator.h"
#include "game/army/ArmyCommands.h"
#include "game/buildings/HomeBuildingManager.h"
#include "state/BuildingOverlayStateType.h"
#include "ui/MPButton.h"
#include "ui/ProgressBars.h"
#include "ui/Slots.h"
#include "ui/layers/TutorialLayer.h"

class CoreManager;
struct TutorialLimits;

// What hangs over a building, by the state it tells of. All sizes are those of the scene.
class BuildingSignView : public MPSprite {
public:
    explicit BuildingSignView(int buildingInstance) : instanceId(buildingInstance) {}
    const int instanceId;
};

// How far a running work has come, be it on the building or in it.
class WorkSignView : public BuildingSignView {
public:
    WorkSignView(int instanceId, std::shared_ptr<velum::DisplayObject> picture, std::uint32_t slotColor);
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

// Rises from the building in which a stat was trained: whose it is, which one, and how much was gained.
class StatJobFinishedView : public MPSprite {
public:
    StatJobFinishedView(const std::string& portraitAssetId, const std::string& statAssetId, int gain,
                        std::uint32_t slotColor);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<GenericSlotView> slot_;
    std::shared_ptr<velum::DisplayObject> stat_;
    std::shared_ptr<MPTextField> gain_;
};

// The two buttons over a building that is being placed. However small the city is shown, a finger finds them.
class CanvasOptionsPanel : public MPSprite {
public:
    CanvasOptionsPanel();
    void placeOver(Point building);
    void updateSceneScale(double scale);

    void pointAtOk(bool points);

    const std::shared_ptr<MPRigidButton> cancelButton, okButton;

protected:
    void drawLayout() override;

private:
    const std::shared_ptr<TutorialArrow> arrow_;
    Point building_;
};

// Lies over the scene and moves with its camera.
class SceneOverlay : public MPSprite {
public:
    void follow(Point at, double scale);

    void showSign(std::shared_ptr<BuildingSignView> sign, Point at);
    void moveSign(int instanceId, Point at);
    void removeSign(int instanceId);
    void removeAllSigns();
    const std::map<int, std::shared_ptr<BuildingSignView>>& signs() const { return signs_; }

    // Signs make room for the building that is being placed.
    CanvasOptionsPanel& showPanel();
    void closePanel();
    CanvasOptionsPanel* panel() const { return panel_.get(); }

    TutorialArrow& arrow() const { return *arrow_; }

private:
    const std::shared_ptr<velum::Container> signLayer_ = add<velum::Container>();
    const std::shared_ptr<TutorialArrow> arrow_ = add<TutorialArrow>();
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
    std::shared_ptr<BuildingSignView> makeWorkSign(const BuildingInfo& building);
    std::shared_ptr<BuildingSignView> makeMineSign(int instanceId, const char* boxAssetId);
    std::shared_ptr<BuildingSignView> makeImproveSign(const BuildingInfo& building);
    void improve(const BuildingInfo& building);
    void moveSign(int instanceId);
    void updateWorks();
    void celebrate(const StatUpgradeJobFinishedEvent& event);
    void showAll();
    void clearAll();
    void listenToPlacing();

    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
    Needs<HomeBuildingManager> buildings{this};
    Needs<StatManager> stats{this};
    Needs<CoreManager> scene{this};
    Needs<GlobalInfo> global{this};
    Needs<TutorialLimits> tutorial{this};
};
