/*
 * Loads pictures, atlases and raw bytes through the queue of an `AssetManager` and asks for them
 * by name. The files are written into a temporary folder, except in the last test, which reads
 * those of the installed game. Files are put in the queue first; `load` then starts it and turns
 * the event loop until nothing is loading any more, since the work needs that loop to go on.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/Files.h"
#include "platform/Loop.h"
#include "velum/AssetManager.h"

using namespace velum;

namespace {

class AssetManagerTest : public testing::Test {
protected:
    AssetManagerTest() { std::filesystem::create_directories(folder); }
    ~AssetManagerTest() override { std::filesystem::remove_all(folder); }

    void write(const std::string& name, const std::string& text) { std::ofstream(folder / name) << text; }
    void writePicture(const std::string& name, int width, int height) {
        platform::savePng(platform::Picture(width, height), folder / name);
    }
    std::string path(const std::string& name) const { return (folder / name).string(); }
    // All the ratios that were told.
    std::vector<double> load() {
        std::vector<double> ratios;
        // The callback writes into a local list, which works because this method does not return
        // before the loading has ended.
        assets.loadQueue([&](double ratio) { ratios.push_back(ratio); });
        while (assets.isLoading()) platform::theLoop().turn();
        return ratios;
    }
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("velum-assets-" + std::to_string(getpid()));
    AssetManager assets;
};

}  // namespace

TEST_F(AssetManagerTest, bringsPicturesAndTheirNamesTogether) {
    writePicture("Ui.png", 64, 32);
    write("Ui.xml", R"(<TextureAtlas imagePath="Ui.png">
        <SubTexture name="Coin" x="2" y="4" width="20" height="10" frameX="-1" frameY="-2" frameWidth="24" frameHeight="16"/>
        <SubTexture name="Twice" x="0" y="0" width="2" height="2"/>
        <SubTexture name="Twice" x="0" y="0" width="8" height="2"/>
        <SubTexture name="Empty" x="0" y="0" width="0" height="2"/>
        <SubTexture x="0" y="0" width="2" height="2"/>
    </TextureAtlas>)");
    assets.enqueueWithName(path("Ui.xml"), "cont_3_xml");  // before its picture
    // With a scale of 2 the sizes are halved: the region of `Coin`, 2, 4, 20, 10, becomes 1, 2,
    // 10, 5, and its width is that of the frame, 24 / 2 = 12.
    assets.enqueue(path("Ui"), {.scale = 2});              // without an extension
    const std::vector<double> ratios = load();
    ASSERT_EQ(ratios.size(), 2u);
    EXPECT_EQ(ratios.back(), 1);

    auto atlas = assets.textureAtlas("Ui");
    // The atlas goes by the name of its picture, not by the name its XML was enqueued with.
    ASSERT_TRUE(atlas);
    // `Empty` has no width and one entry has no name, so both are left out. Of the two called
    // `Twice` the later one counts: 8 / 2 = 4.
    EXPECT_EQ(atlas->names(), (std::vector<std::string>{"Coin", "Twice"}));
    auto coin = assets.texture("Coin");
    ASSERT_TRUE(coin);
    EXPECT_EQ(coin->region(), (Rect{1, 2, 10, 5}));
    EXPECT_EQ(coin->width(), 12);
    EXPECT_EQ(assets.texture("Twice")->width(), 4);
    EXPECT_EQ(assets.texture("Ui")->width(), 32);
    EXPECT_FALSE(assets.texture("Sword"));
}

TEST_F(AssetManagerTest, finishesWhateverIsMissing) {
    write("Lost.xml",
          "<TextureAtlas imagePath='Lost.png'><SubTexture name='a' width='1' height='1'/></TextureAtlas>");
    write("broken.png", "\x89PNG\r\n and then nothing");
    write("mask.bin", "abc");
    assets.enqueue(path("Lost"));
    assets.enqueue(path("Lost.xml"));
    assets.enqueueFolder(path(""));
    assets.enqueueFolder(path("no such folder"));
    EXPECT_EQ(load().back(), 1);
    EXPECT_FALSE(assets.textureAtlas("Lost"));
    EXPECT_FALSE(assets.texture("broken"));

    auto mask = assets.byteArray("mask");
    ASSERT_TRUE(mask);
    // Only the manager lets go of it; whoever still holds the pointer keeps the 3 bytes.
    assets.removeByteArray("mask");
    EXPECT_FALSE(assets.byteArray("mask"));
    EXPECT_EQ(mask->size(), 3u);

    EXPECT_EQ(load(), std::vector<double>{1});  // an empty queue is done, too
}

TEST_F(AssetManagerTest, aDroppedQueueTellsNothingMore) {
    writePicture("a.png", 2, 2);
    assets.enqueue(path("a.png"));
    bool told = false;
    assets.loadQueue([&](double) { told = true; });
    // Dropped before this test has turned the loop. The loop is then run until nothing is awaited
    // and turned once more, to give a late callback its chance.
    assets.purgeQueue();
    while (platform::theLoop().awaited() > 0) platform::theLoop().turn();
    platform::theLoop().turn();
    EXPECT_FALSE(told);
    EXPECT_FALSE(assets.texture("a"));
}

TEST_F(AssetManagerTest, loadsTheAtlasesOfTheGame) {
    for (const char* name : {"canvas/Essentials1", "canvas/Terrain"}) {
        const std::string file = (platform::installFolder() / name).string();
        assets.enqueue(file);
        // The XML is enqueued under a name with a folder and `_xml` in it, yet the atlas is found
        // as `Terrain`.
        assets.enqueueWithName(file + ".xml", std::string(name) + "_xml");
    }
    load();
    EXPECT_TRUE(assets.textureAtlas("Terrain"));
    EXPECT_TRUE(assets.texture("missing_texture"));
}
