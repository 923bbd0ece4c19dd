#include "OwnCity.h"
#include "data/SpecificInfo.h"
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

// Gold and a free builder come by themselves, but for the headquarters the gold must be there.
TEST_F(BuildingOverlayStates, inviteWhereSomethingCanBeImproved) {
    CityInfo& city = get<CityInfo>();
    UserInfo& player = get<UserInfo>();
    add(4, BuildingTypeInfo::TROOP_ACADEMY, 1);
    city.home.troops = {std::make_shared<TroopInfo>(TroopInfo{1, 101, {}})};
    city.home.troops.front()->statLevels.set(static_cast<int>(AbilitySpecificInfoType::LIFE_PER_LEVEL), 1);
    EXPECT_EQ(stateOf(4), IMPROVE_INDICATOR);
    at(1).level = 1;  // the academy is all that level 2 asks for
    add(5, BuildingTypeInfo::STOCKPILE, 5);
    player.level = 50;
    EXPECT_EQ(stateOf(1), NO_OVERLAY) << "without gold";
    player.resourceAmounts[0] = *get<HomeBuildingManager>().upgradeCost(1);
    EXPECT_EQ(stateOf(1), IMPROVE_INDICATOR);
    city.home.buildingUpgradeJobs.push_back({2, 2, JobTime(1000, 1000)});
    EXPECT_EQ(stateOf(1), IMPROVE_INDICATOR) << "the builder is busy elsewhere";
}

TEST_F(BuildingOverlayStates, restWhileAnotherCityIsShown) {
    get<GlobalInfo>().gameMode = GameModeType::BATTLE;
    get<HomeBuildingManager>().updateAllBuildingsOverlayViewState();
    EXPECT_EQ(announced, 0);
}
