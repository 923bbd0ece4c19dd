#pragma once

#include "context/Mediator.h"
#include "game/army/ArmyCommands.h"
#include "game/buildings/HomeBuildingManager.h"
#include "game/hud/SceneOverlay.h"
#include "state/BuildingOverlayStateType.h"

class CoreManager;
struct TutorialLimits;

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
