#include <gtest/gtest.h>

#include "game/targets/NpcCityManager.h"
#include "services/Kept.h"

namespace {

Json city(int id, int version) {
    const Json headquarters = {
        {"instanceId", 1}, {"typeId", 0}, {"level", 2}, {"position", {{"x", -2}, {"y", 3}}}};
    Json tower = headquarters;
    tower["towerType"] = 4;
    return {{"id", id},
            {"version", version},
            {"buildings", {{"mainBuilding", headquarters}, {"towers", {tower}}}},
            {"cityProperties", R"({"totalAvailableLoot": 280})"}};
}

}  // namespace

TEST(NpcCities, areKeptFromLoginToLogin) {
    const Kept kept;
    Context context;
    NpcCityManager& cities = context.get<NpcCityManager>();
    EXPECT_TRUE(cities.getNpcCityVersions().empty());

    Json broken = city(3, 1);
    broken["buildings"]["towers"][0].erase("position");
    cities.compareSaveNpcCityVersions({city(1, 5), city(2, 7), broken});
    ASSERT_TRUE(cities.getNpcCityById(1));
    const wire::UserConstructionsSnapshot& plan = *cities.getNpcCityById(1)->buildings;
    EXPECT_EQ(plan.mainBuilding->position->x, -2);
    EXPECT_EQ(*plan.towers.at(0).towerType, 4);
    EXPECT_FALSE(cities.getNpcCityById(3)) << "a tower that stands nowhere";

    Context nextRun;
    NpcCityManager& later = nextRun.get<NpcCityManager>();
    EXPECT_EQ(later.getNpcCityVersions().size(), 3u);
    later.compareSaveNpcCityVersions({city(1, 6), city(2, -1)});
    EXPECT_EQ(*later.getNpcCityById(1)->version, 6);
    EXPECT_FALSE(later.getNpcCityById(2)) << "withdrawn";
}
