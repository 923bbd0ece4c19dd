/*
 * Checks how the still picture of a building or tower is put together in a container and clipped
 * to what can be seen. The fixture writes an empty picture and its atlas description to a folder,
 * loads both through the shared atlas manager and describes a house and towers with these
 * textures. The utility then fills the same container again and again, and the tests read its
 * children, clip and scale. Just the sizes and margins in the XML matter, not the pixels.
 */
#include "ui/BuildingSilhouetteUtil.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "data/BuildingTypeInfo.h"
#include "data/TypeIds.h"
#include "platform/Loop.h"
#include "platform/Picture.h"
#include "services/AtlasManager.h"
#include "velum/Image.h"

namespace {

// Two layers of a house, and a tower's base and head, in an atlas of their own.
class Silhouettes : public testing::Test {
protected:
    Silhouettes() {
        std::filesystem::create_directories(folder);
        platform::savePng(platform::Picture(256, 256), folder / "Still.png");
        std::ofstream(folder / "Still.xml") << R"(<TextureAtlas imagePath="Still.png">
            <SubTexture name="Walls" x="0" y="0" width="170" height="120" frameX="-20" frameY="-30" frameWidth="200" frameHeight="150"/>
            <SubTexture name="Roof" x="0" y="0" width="110" height="135" frameX="-50" frameY="-10" frameWidth="200" frameHeight="150"/>
            <SubTexture name="Base" x="0" y="0" width="100" height="100"/>
            <SubTexture name="Bow" x="0" y="0" width="120" height="40"/>
            <SubTexture name="Quake0" x="0" y="0" width="10" height="40"/>
        </TextureAtlas>)";
        const std::string path = (folder / "Still").string();
        // The callback writes to this local, so the constructor may not return before it has run.
        // It is added before loading starts, or the signal could be missed, and the loop would
        // turn for ever.
        bool loaded = false;
        theAtlasManager().queueCompleted.addOnce([&] { loaded = true; });
        theAtlasManager().enqueueStaticTextureAtlas("Still", path, path + ".xml");
        theAtlasManager().loadStaticTextureAtlasQueue();
        while (!loaded) platform::theLoop().turn();
    }
    ~Silhouettes() override {
        // The manager outlives the test, so Still has to leave it before the next test loads an
        // atlas of that name.
        theAtlasManager().dispose();
        std::filesystem::remove_all(folder);
    }

    static BuildingVisualLevelTypeDIO levelOf(std::vector<std::string> names) {
        BuildingVisualLevelTypeDIO level;
        for (std::string& name : names) level.buildingAssetVector.emplace_back().name = std::move(name);
        return level;
    }
    static BuildingTypeDIO house() {
        BuildingTypeDIO type;
        type.id = BuildingTypeInfo::CITY_CENTER;
        // Two of the four layers can be drawn: Smoke is an animation, and the atlas has no texture
        // called Missing.
        BuildingVisualLevelTypeDIO level = levelOf({"Walls", "Smoke", "Roof", "Missing"});
        level.buildingAssetVector[1].isAnimation = true;
        // Entry 0 is empty because the level is the index. A call without a level draws level 1.
        type.buildingVisualTypeDIO.emplace().buildingVisualLevelVector = {{}, level};
        return type;
    }
    static TowerTypeDIO tower(int id, const std::string& head) {
        TowerTypeDIO type;
        type.id = id;
        TowerTypeVisualTypeDIO& visual = type.towerTypeVisualTypeDIO.emplace();
        visual.buildingVisualTypeDIO.buildingVisualLevelVector = {{}, levelOf({"Base"})};
        visual.buildingVisualTypeDIO.buildingVisualLevelVector[1].offset = {50, 10};
        visual.towerTypeAssetVector = {{head, 0, {30, 40}}};
        return type;
    }

    // The number of the process keeps test programs that run side by side out of each other's
    // folder.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("varn-silhouettes-" + std::to_string(getpid()));
    std::shared_ptr<velum::Container> container = std::make_shared<velum::Container>();
};

}  // namespace

TEST_F(Silhouettes, showTheStillLayersWithoutTheirMargins) {
    BuildingSilhouetteUtil::getSilhouette(house(), *container);
    // The second call must replace the layers of the first, or there would be four children.
    BuildingSilhouetteUtil::getSilhouette(house(), *container);
    EXPECT_EQ(container->numChildren(), 2);
    // Without margins the walls reach from 20 to 190 and from 30 to 150, the roof from 50 to 160
    // and from 10 to 145. Together that is 170 by 140, beginning at 20, 10.
    EXPECT_EQ(container->clipRect(), (Rect{20, 10, 170, 140}));
    EXPECT_EQ(container->scaleX(), 0.5);

    // There is no level 9, so the container is left empty and the old clip is taken away.
    BuildingSilhouetteUtil::getSilhouette(house(), *container, 9);
    EXPECT_EQ(container->numChildren(), 0);
    EXPECT_EQ(container->clipRect(), std::nullopt);
}

TEST_F(Silhouettes, wearTheColourOfTheirLevel) {
    BuildingTypeDIO type = house();
    // The last two digits are the alpha, which the image's colour does not carry. Layer 2 is the
    // roof, and it becomes child 1, as the smoke is left out.
    type.buildingVisualTypeDIO->buildingVisualLevelVector[1].buildingAssetVector[2].filterColor = 0x57C4B8FF;
    BuildingSilhouetteUtil::getSilhouette(type, *container);
    EXPECT_EQ(dynamic_cast<const velum::Image&>(container->childAt(0)).color(), 0xFFFFFFu);
    EXPECT_EQ(dynamic_cast<const velum::Image&>(container->childAt(1)).color(), 0x57C4B8u);
}

TEST_F(Silhouettes, leaveTowersToTheirClass) {
    BuildingTypeDIO type = house();
    type.id = BuildingTypeInfo::TOWER;
    BuildingSilhouetteUtil::getSilhouette(type, *container);
    EXPECT_EQ(container->numChildren(), 0);
    EXPECT_EQ(container->scaleX(), 1);
}

TEST_F(Silhouettes, putAHeadOnATower) {
    BuildingSilhouetteUtil::getTowerSilhouette(tower(TowerTypeInfo::LONG_BOW, "Bow"), *container);
    ASSERT_EQ(container->numChildren(), 2);
    // The offset of the base less the point given for the head: 50 - 30 across and 10 - 40 down.
    EXPECT_EQ(container->childAt(1).x(), 20);
    EXPECT_EQ(container->childAt(1).y(), -30);
    EXPECT_EQ(container->clipRect(), (Rect{0, -30, 160, 130}));

    BuildingSilhouetteUtil::getTowerHeadSilhouette(tower(TowerTypeInfo::QUAKE, "Quake"), *container);
    // The atlas has Quake0 but no Quake, so the name given for this class must lead to Quake0. A
    // head shown alone lies at 0, 0, without the offsets used above, and replaces the whole tower.
    EXPECT_EQ(container->clipRect(), (Rect{0, 0, 10, 40}));
}
