#include "game/OwnCity.h"
#include "game/buildings/HomeBuildingManager.h"
#include "game/news/MarkerManager.h"

TEST_F(OwnCity, countsThePlacesThatAreLeft) {
    get<HomeBuildingManager>().generateBuildingTypeInfos();
    const MarkerManager& markers = get<MarkerManager>();
    const int places = markers.getAvailableBuildingInstances();
    EXPECT_GT(places, 0) << "without a coin, too";
    add(9, BuildingTypeInfo::RESOURCE_PRODUCER, 0);
    get<HomeBuildingManager>().generateBuildingTypeInfos();
    EXPECT_EQ(markers.getAvailableBuildingInstances(), places - 1);
    get<CityInfo>().home.buildingUpgradeJobs.push_back({9, 1, JobTime(1000, 1000)});
    EXPECT_EQ(markers.getAvailableBuildingInstances(), 0) << "nobody is there to build";
}
