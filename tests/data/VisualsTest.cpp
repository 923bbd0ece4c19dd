#include <gtest/gtest.h>

#include "SmallGame.h"

namespace {

// Colours 1, 2, 3 … under the name "Set".
void addFilters(GameDataFiles& files, int count) {
    Json names = Json::array();
    for (int i = 1; i <= count; ++i) {
        names.push_back("Filter" + std::to_string(i));
        files.visual["filters"].push_back(
            {{"id", i}, {"name", names.back()}, {"type", "Tint"}, {"color", i}});
    }
    files.visual["filter_type"] = {{{"id", 0}, {"name", "Tint"}}};
    files.visual["filter_set"] = {{{"id", 1}, {"name", "Set"}, {"filters", names}}};
}

constexpr std::uint32_t plain = 0xFFFFFFFF;

}  // namespace

TEST(Visuals, aBuildingHasItsLayersByLevel) {
    GameDataFiles files = smallGame();
    addFilters(files, 2);
    files.visual["buildings"] = Json::parse(R"([{"id": 0,
        "offsets": [{"x": 5, "y": -3, "levels": [1, 2, 9, 3]}],
        "assets": [
            {"name": "hall", "level": [2, 3], "filter_set": "Set"},
            {"name": "flag", "level": [3],
             "animation": {"root_name": "flag_", "start_index": 1, "last_index": 4, "default_frame_durations": [5, 5]}},
            {"name": "still", "level": [4], "animation": {"root_name": "still_", "last_index": 1}}]}])");
    DomainInfo info;
    info.init(files);
    const auto& levels = info.getBuilding(0)->buildingVisualTypeDIO->buildingVisualLevelVector;

    ASSERT_EQ(levels.size(), 6u);
    EXPECT_EQ(levels[2].offset, (Point{5, -3}));
    EXPECT_EQ(levels[3].offset, (Point{})) << "a level above the highest ends the list";
    EXPECT_TRUE(levels[1].buildingAssetVector.empty());
    ASSERT_EQ(levels[3].buildingAssetVector.size(), 2u);
    EXPECT_EQ(levels[2].buildingAssetVector[0].filterColor, 1u)
        << "the filter follows the place in the list, not the level";
    EXPECT_EQ(levels[3].buildingAssetVector[0].filterColor, 2u);
    EXPECT_EQ(levels[3].buildingAssetVector[1].frameDurations, (std::vector<double>{5, 5, 0, 0}));
    EXPECT_EQ(levels[4].buildingAssetVector[0].frameDurations, (std::vector<double>{1, 1}))
        << "a loop must get on";
}

TEST(Visuals, troopsChangeTheirColourInBandsOfLevels) {
    struct Case {
        const char* what;
        int filters, level;
        std::uint32_t color;
    };
    const Case cases[] = {
        {"two levels each", 5, 2, 1},
        {"two levels each", 5, 3, 2},
        {"two levels each", 5, 10, 5},
        {"the rest belongs to the last", 3, 7, 3},
        {"the rest belongs to the last", 3, 10, 3},
        {"more filters than levels", 12, 10, 1},
    };
    for (const Case& c : cases) {
        GameDataFiles files = smallGame();
        addFilters(files, c.filters);
        files.domain["troops"] = {
            {{"id", 101}, {"name", "Ranger"}, {"trainingCostsPerLevel", Json::array()}}};
        files.client["troops"] = {{{"id", 101}, {"damagePerLevelv2", {1}}, {"lifePerLevelv2", {1}}}};
        files.visual["troops"] = {
            {{"id", 101},
             {"filter_set", "Set"},
             {"assets",
              {{{"root_name", "body"}}, {{"root_name", "cloth"}, {"z_order", 1}, {"introduce_level", 9}}}}}};
        DomainInfo info;
        info.init(files);
        const auto& levels = info.getTroop(101)->unitVisualTypeDIO->unitVisualLevelVector;
        EXPECT_TRUE(levels[0].unitAssetVector.empty());
        const auto& layers = levels[static_cast<std::size_t>(c.level)].unitAssetVector;
        EXPECT_EQ(layers[0].filterColor, plain) << "the body itself is never tinted";
        EXPECT_EQ(layers[1].filterColor, c.color) << c.what << ", level " << c.level;
    }
}

TEST(Visuals, aHeroesLayerChangesItsColourFromTheLevelOnWhichItAppears) {
    GameDataFiles files = smallGame();
    addFilters(files, 4);
    files.domain["heroes"] = {{{"id", 1}, {"name", "Seeker"}}};
    files.client["heroes"] = {{{"id", 1},
                               {"abilities", Json::array()},
                               {"damagePerLevelv2", {1}},
                               {"lifePerLevelv2", {1}},
                               {"startingEnergyPerLevelv2", {1}},
                               {"energyRegenPerLevelv2", {1}}}};
    files.visual["heroes"] = {{{"id", 1},
                               {"filter_set", "Set"},
                               {"assets",
                                {{{"root_name", "cape"}, {"z_order", 1}, {"introduce_level", 3}},
                                 {{"root_name", "hat"}, {"z_order", 1}, {"hasfilter", false}}}}}};
    DomainInfo info;
    info.init(files);
    const auto& levels = info.getHero(1)->unitVisualTypeDIO->unitVisualLevelVector;
    EXPECT_EQ(levels[2].unitAssetVector.size(), 1u);
    EXPECT_EQ(levels[3].unitAssetVector[0].filterColor, 1u);
    EXPECT_EQ(levels[5].unitAssetVector[0].filterColor, 3u);
    EXPECT_EQ(levels[10].unitAssetVector[0].filterColor, 4u) << "the last one stays";
    EXPECT_EQ(levels[10].unitAssetVector[1].filterColor, plain);
}

TEST(Visuals, theGroundHasItsUsualPlaceIfNobodySaysOtherwise) {
    GameDataFiles files = smallGame();
    DomainInfo info;
    info.init(files);
    EXPECT_EQ(info.terrainVisualDIO().height, 2040);
    EXPECT_EQ(info.terrainVisualDIO().tilesOffset, (Point{-1366, -1020}));

    files.visual["terrain"] = {{"height", 100},
                               {"tiles", {{{"id", 0}}, {{"id", "meadow"}, {"yreflect", true}}}}};
    info.init(files);
    ASSERT_EQ(info.terrainVisualDIO().tiles.size(), 1u);
    EXPECT_EQ(info.terrainVisualDIO().tiles[0].id, "meadow");
    EXPECT_TRUE(info.terrainVisualDIO().tiles[0].yReflect);
    EXPECT_EQ(info.terrainVisualDIO().tiles[0].scale, 1);
}
