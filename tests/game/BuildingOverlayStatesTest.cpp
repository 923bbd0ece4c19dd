#include "OwnCity.h"
#include "game/buildings/HomeBuildingManager.h"

using enum BuildingOverlayStateType;

class BuildingOverlayStates : public OwnCity {
protected:
    BuildingOverlayStates() {
        get<UserInfo>().totalResourceCapacity = 100;
        // As the layer does that shows them.
        connections += get<EventBus>().listen(
            BuildingOverlayStateUpdated::BUILDING_OVERLAY_STATE_UPDATED,
            [this](const BuildingOverlayStateUpdated& event) {
                ++announced;
                if (const auto shown = get<CityInfo>().basic.getBuildingInfoByInstanceId(event.instanceId))
                    shown->overlayStateInfo.state = event.newStateType;
            });
        clock.advance(1);
    }
    BuildingOverlayStateType stateOf(int instanceId) {
        get<HomeBuildingManager>().updateBuildingOverlayViewState(instanceId);
        return at(instanceId).overlayStateInfo.state;
    }

    int announced = 0;
    Connections connections;
};

TEST_F(BuildingOverlayStates, invitesToTheMineOnceInItsInterval) {
    EXPECT_EQ(stateOf(2), HARVEST_MINE_INDICATOR);
    EXPECT_EQ(stateOf(2), NO_OVERLAY) << "it was just looked at, after a harvest say";
    clock.advance(static_cast<int>(at(2).overlayStateInfo.updateIntervalMillis));
    EXPECT_EQ(stateOf(2), NO_OVERLAY) << "not a moment early";
    clock.advance(static_cast<int>(at(2).overlayStateInfo.updateIntervalMillis) + 1);
    get<UserInfo>().resourceAmounts[0] = 100;
    EXPECT_EQ(stateOf(2), HARVEST_MINE_OVERFLOW_INDICATOR);

    get<UserInfo>().resourceAmounts[0] = 99;
    get<HomeBuildingManager>().updateResourceProducersOverlayViews();
    EXPECT_EQ(at(2).overlayStateInfo.state, HARVEST_MINE_INDICATOR) << "there is room again";
}

// Also just before the next look at all buildings.
TEST_F(BuildingOverlayStates, leavesAMineAloneOnceItIsEmptied) {
    EXPECT_EQ(stateOf(2), HARVEST_MINE_INDICATOR);
    clock.advance(static_cast<int>(at(2).overlayStateInfo.updateIntervalMillis) + 1);
    get<HomeBuildingManager>().leaveAlone(2);
    EXPECT_EQ(at(2).overlayStateInfo.state, NO_OVERLAY);
}

TEST_F(BuildingOverlayStates, putsWorksBeforeInvitations) {
    get<CityInfo>().home.buildingUpgradeJobs.push_back({2, 2, JobTime(1000, 1000)});
    EXPECT_EQ(stateOf(2), UPGRADE_BUILDING);
    get<HomeBuildingManager>().updateResourceProducersOverlayViews();
    EXPECT_EQ(at(2).overlayStateInfo.state, UPGRADE_BUILDING);

    get<CityInfo>().home.towerChangeJobs.push_back({3, 2, JobTime(1000, 1000)});
    EXPECT_EQ(stateOf(3), TOWER_HEAD_CHANGE);
    get<CityInfo>().home.towerChangeJobs.clear();
    EXPECT_EQ(stateOf(3), NO_OVERLAY);
}

TEST_F(BuildingOverlayStates, restWhileAnotherCityIsShown) {
    get<GlobalInfo>().gameMode = GameModeType::BATTLE;
    get<HomeBuildingManager>().updateAllBuildingsOverlayViewState();
    EXPECT_EQ(announced, 0);
}
