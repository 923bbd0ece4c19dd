#include <gtest/gtest.h>

#include "game/targets/NpcCityManager.h"
#include "platform/Files.h"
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
    cities.compareSaveNpcCityVersions(Json{city(1, 5), city(2, 7), broken}.dump());
    awaitDisk();
    ASSERT_TRUE(cities.getNpcCityById(1));
    const wire::UserConstructionsSnapshot& plan = *cities.getNpcCityById(1)->buildings;
    EXPECT_EQ(plan.mainBuilding->position->x, -2);
    EXPECT_EQ(*plan.towers.at(0).towerType, 4);
    EXPECT_FALSE(cities.getNpcCityById(3)) << "a tower that stands nowhere";

    Context nextRun;
    NpcCityManager& later = nextRun.get<NpcCityManager>();
    EXPECT_EQ(later.getNpcCityVersions().size(), 3u);
    later.compareSaveNpcCityVersions(Json{city(1, 6), city(2, -1)}.dump());
    EXPECT_EQ(*later.getNpcCityById(1)->version, 6);
    EXPECT_FALSE(later.getNpcCityById(2)) << "withdrawn";
    EXPECT_EQ(later.getNpcCityVersions().size(), 3u) << "as this run has first read them";
}

TEST(NpcCities, replaceOnlyThoseOfAnotherVersion) {
    const Kept kept;
    const auto withLoot = [](Json entry, int loot) {
        entry["cityProperties"] = Json{{"totalAvailableLoot", loot}}.dump();
        return entry;
    };
    const auto lootOf = [](NpcCityManager& cities, int id) {
        return cities.getNpcCityById(id)->cityProperties;
    };
    Context first;
    first.get<NpcCityManager>().compareSaveNpcCityVersions(
        Json{withLoot(city(1, 5), 10), withLoot(city(2, 5), 10)}.dump());
    awaitDisk();

    Context second;
    NpcCityManager& cities = second.get<NpcCityManager>();
    cities.compareSaveNpcCityVersions(Json{withLoot(city(1, 5), 20), withLoot(city(2, 6), 20)}.dump());
    EXPECT_EQ(*lootOf(cities, 1), *lootOf(first.get<NpcCityManager>(), 1));
    EXPECT_NE(*lootOf(cities, 2), *lootOf(first.get<NpcCityManager>(), 2));
}

TEST(NpcCities, stayInUseWhenTheListCannotBeRead) {
    const Kept kept;
    {
        Context first;
        first.get<NpcCityManager>().compareSaveNpcCityVersions(Json::array({city(1, 5)}).dump());
        awaitDisk();
    }
    const std::string deep(100'000, '[');
    for (const std::string& answer :
         {std::string(), std::string("{}"), deep + std::string(deep.size(), ']')}) {
        Context context;
        context.get<NpcCityManager>().compareSaveNpcCityVersions(answer);
        EXPECT_TRUE(context.get<NpcCityManager>().getNpcCityById(1)) << answer.substr(0, 9);
    }

    platform::storageFolder().write("Tolm-Varn-Config-File-NPC-Cities", "[{");
    Context context;
    context.get<NpcCityManager>().compareSaveNpcCityVersions(Json::array({city(1, 6)}).dump());
    EXPECT_TRUE(context.get<NpcCityManager>().getNpcCityById(1)) << "a damaged file is written anew";
}
