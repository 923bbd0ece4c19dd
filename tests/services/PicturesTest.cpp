/*
 * Writes small atlases to a folder of its own, loads them through the shared AtlasManager and
 * checks the references, masks and skins that come out. Most tests go through writeAtlas(),
 * enqueue() and load(), which turns the loop until the queue reports its end. The last two need no
 * atlas: they check touch bounds and alignment by plain numbers.
 */
#include <gmock/gmock.h>

#include "platform/Gl.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "platform/Picture.h"
#include "services/AlignmentUtil.h"
#include "services/AssetRepository.h"
#include "services/AtlasManager.h"
#include "services/Kept.h"
#include "velum/Quad.h"
#include "velum/controls/SlicedImage.h"

using testing::ElementsAre;

namespace {

class Pictures : public testing::Test {
protected:
    // The manager outlives the fixture, so its atlases would otherwise still be there for the next
    // test.
    ~Pictures() override { theAtlasManager().dispose(); }

    void writeAtlas(const std::string& name, const std::string& parts) {
        platform::savePng(platform::Picture(128, 64), kept.folder / (name + ".png"));
        kept.write(name + ".xml",
                   "<TextureAtlas imagePath=\"" + name + ".png\">" + parts + "</TextureAtlas>");
    }
    // The picture's path goes without its ending, while the XML is named in full.
    void enqueue(const std::string& name, double scale = 1) {
        const std::string path = (kept.folder / name).string();
        atlases.enqueueStaticTextureAtlas(name, path, path + ".xml", scale);
    }
    void load() {
        bool completed = false;
        Connections end;
        // Connected before loading begins, so that the end cannot be missed. The connection goes
        // with this call, as the handler writes to a local variable.
        end += atlases.queueCompleted.addOnce([&] { completed = true; });
        atlases.loadStaticTextureAtlasQueue();
        while (!completed) platform::theLoop().turn();
    }

    const Kept kept;
    AtlasManager& atlases = theAtlasManager();
};

// Whether any texel of it is opaque.
bool isVisible(const AtlasReference& picture) {
    GLuint frame = 0;
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    // glReadPixels() reads from a framebuffer, not from a texture, so the atlas is attached to one
    // first.
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.atlas->texture, 0);
    platform::Picture texels(picture.atlasWidth, picture.atlasHeight);
    glReadPixels(picture.x, picture.y, texels.width, texels.height, GL_RGBA, GL_UNSIGNED_BYTE,
                 texels.pixels.data());
    // Deleting the bound framebuffer also binds the default one again.
    glDeleteFramebuffers(1, &frame);
    // Every fourth byte, beginning with the fourth, is the alpha of an RGBA texel.
    for (std::size_t i = 3; i < texels.pixels.size(); i += 4)
        if (texels.pixels[i] == 255) return true;
    return false;
}

// GrassTile and House share one rectangle, so a difference between them comes from the name. Tower
// is trimmed: 70 by 50 texels out of a frame of 100 by 80.
const char* const city = R"(
    <SubTexture name="GrassTile" x="10" y="0" width="64" height="32"/>
    <SubTexture name="House" x="10" y="0" width="64" height="32"/>
    <SubTexture name="Tower" x="0" y="0" width="70" height="50" frameX="-10" frameY="-5" frameWidth="100" frameHeight="80"/>)";

}  // namespace

TEST_F(Pictures, haveReferencesForTheScene) {
    writeAtlas("City", city);
    enqueue("City");
    EXPECT_FALSE(atlases.isAtlasContainerLoaded("City"));
    load();
    EXPECT_TRUE(atlases.isAtlasContainerLoaded("City"));

    const AtlasReference* grass = atlases.getAtlasReference("GrassTile");
    const AtlasReference* house = atlases.getAtlasReference("House");
    const AtlasReference* tower = atlases.getAtlasReference("Tower");
    ASSERT_TRUE(grass && house && tower);
    EXPECT_EQ(atlases.getAtlasReference("Gone"), nullptr);

    // Grass is drawn from one texel further in on either side: 10 + 1 = 11 and 10 + 64 - 1 = 73.
    // The house keeps its edges at 10 and 74.
    EXPECT_THAT((std::array{grass->uMin, grass->uMax}), ElementsAre(11. / 128, 73. / 128));
    EXPECT_THAT((std::array{house->uMin, house->uMax}), ElementsAre(10. / 128, 74. / 128));
    EXPECT_THAT((std::array{grass->x, grass->atlasWidth}), ElementsAre(10, 64));
    EXPECT_THAT((std::array{house->frameX, house->frameXR, house->width}), ElementsAre(0, 0, 64));
    // The blank edges of the frame: 10 on the left and 5 above, then 10 + 70 - 100 = -20 on the
    // right and 5 + 50 - 80 = -25 below.
    EXPECT_THAT((std::array{tower->frameX, tower->frameY, tower->frameXR, tower->frameYR}),
                ElementsAre(10, 5, -20, -25));
    EXPECT_THAT((std::array{tower->width, tower->height}), ElementsAre(100, 80));
    // Mirrored, the two sides change places and signs: the 20 blank texels are now on the left.
    EXPECT_EQ(tower->yReflect()->frameX, 20);
    EXPECT_EQ(tower->yReflect()->frameXR, -10);
}

TEST_F(Pictures, comeWithTheMaskOfTheirAtlas) {
    writeAtlas("City", city);
    kept.write("City.hit", "\xFF\xFB\x02");  // as an MP3 begins
    const std::string path = (kept.folder / "City").string();
    atlases.enqueueStaticTextureAtlas("City", path, path + ".xml", 1, path + ".hit");
    load();
    const HitData& mask = atlases.getAtlasReference("House")->atlas->hit;
    // The size is that of the atlas; the three bytes of the file hold only 24 of its 8192 bits.
    EXPECT_THAT((std::array{mask.width, mask.height}), ElementsAre(128, 64));
    std::string hits;
    for (int x = 0; x < 25; ++x) hits += mask.hitTest(x, 0) ? '1' : '0';
    // The lowest bit of a byte comes first: 0xFB gives 11011111 and 0x02 gives 01000000. The 25th
    // is beyond the data and counts as no hit.
    EXPECT_EQ(hits, "1111111111011111010000000");
    // A fraction is cut off, so 17.9 asks for texel 17, the second bit of the third byte.
    EXPECT_TRUE(mask.hitTest(17.9, 0));
    EXPECT_FALSE(mask.hitTest(-1, 0));
}

// A scene may hold on to a reference while its atlas is gone. The same address and atlas id must
// therefore come back after loading, whether one atlas was disposed of or all.
TEST_F(Pictures, keepTheirPlaceOverARestart) {
    writeAtlas("City", city);
    enqueue("City");
    load();
    const AtlasReference* tower = atlases.getAtlasReference("Tower");
    const int id = tower->atlas->id;
    for (const bool all : {true, false}) {
        all ? atlases.dispose() : atlases.disposeTextureAtlas("City");
        EXPECT_EQ(atlases.getAtlasReference("Tower"), nullptr);

        enqueue("City");
        load();
        EXPECT_EQ(atlases.getAtlasReference("Tower"), tower);
        EXPECT_EQ(tower->atlas->id, id);
    }
}

TEST_F(Pictures, ofASleepingAtlasAreReadWhenSomebodyAsks) {
    platform::theStage().open({.offscreen = true});
    const std::string file = (platform::installFolder() / "canvas/troops/Grunt").string();
    atlases.enqueueSleepingTextureAtlas("Grunt", file, file + ".xml");
    load();
    EXPECT_TRUE(atlases.isAtlasContainerLoaded("Grunt"));
    // The queue is through and nothing is being read, so the picture itself still sleeps.
    EXPECT_EQ(platform::theLoop().awaited(), 0);

    const AtlasReference* grunt = atlases.getAtlasReference("Grunt-d0-f0");
    ASSERT_TRUE(grunt && atlases.texture("Grunt-d1-f0"));
    // The full width is known before the picture has arrived, and is more than the trimmed part.
    EXPECT_GT(grunt->width, grunt->atlasWidth);
    // Two parts were asked for, but only one reading is under way.
    EXPECT_EQ(platform::theLoop().awaited(), 1);
    while (platform::theLoop().awaited()) platform::theLoop().turn();
    EXPECT_TRUE(isVisible(*grunt));

    // Comes before the stage is closed, as textures belong to its GL context.
    atlases.dispose();
    EXPECT_EQ(atlases.getAtlasReference("Grunt-d0-f0"), nullptr);
    platform::theStage().close();

    writeAtlas("City", city);  // no WebP, whose size could be told beforehand
    atlases.enqueueSleepingTextureAtlas("City", kept.folder / "City", kept.folder / "City.xml");
    load();
    EXPECT_TRUE(atlases.getAtlasReference("Tower"));
}

TEST_F(Pictures, areLeftOutWhereAnAtlasIsDamaged) {
    writeAtlas("City", city);
    writeAtlas("Cut", city);
    // A PNG's signature and header take 33 bytes, so 40 leave the size readable but not the
    // pixels.
    std::filesystem::resize_file(kept.folder / "Cut.png", 40);
    enqueue("Cut");
    enqueue("Missing");
    // Stands last in the queue, to show that the two failures before it do not hold it up.
    enqueue("City");
    load();
    EXPECT_FALSE(atlases.isAtlasContainerLoaded("Cut"));
    EXPECT_FALSE(atlases.isAtlasContainerLoaded("Missing"));
    EXPECT_TRUE(atlases.getAtlasReference("Tower"));
}

TEST_F(Pictures, becomeSkinsThatStretch) {
    writeAtlas("Skins", R"(<SubTexture name="MediumButtonBg" x="0" y="0" width="60" height="40"/>
                           <SubTexture name="WindowBg" x="0" y="0" width="100" height="60"/>)");
    // At scale 2 the 100 texels of WindowBg become a width of 50.
    enqueue("Skins", 2);
    load();
    const auto plain = getDisplayObject("WindowBg");
    EXPECT_TRUE(dynamic_cast<velum::Image*>(plain.get()));
    EXPECT_EQ(plain->width(), 50);

    for (const auto& skin : {getScale3DisplayObject("MediumButtonBg"), getDisplayObject("WindowBgScale9")}) {
        ASSERT_TRUE(dynamic_cast<velum::SlicedImage*>(skin.get()));
        skin->setWidth(200);
        EXPECT_EQ(skin->width(), 200);
    }
    // One name is unknown; the other exists, but not as a skin of nine parts. Either way a small
    // coloured quad comes instead of a null pointer.
    for (const auto& missing : {getDisplayObject("Nothing"), getScale9DisplayObject("MediumButtonBg")}) {
        auto* quad = dynamic_cast<velum::Quad*>(missing.get());
        ASSERT_TRUE(quad);
        EXPECT_EQ(quad->width(), 2);
        EXPECT_EQ(quad->color(), 0xFEDDAAu);
    }
}

TEST(InflatedBoundsImage, isTouchedBeyondItsEdges) {
    const auto image =
        std::make_shared<InflatedBoundsImage>(velum::Texture::fromPicture(platform::Picture(40, 20)));
    // The 40 by 20 image now takes touches from -10 up to 50 across and from -10 up to 35 down.
    // The far edges themselves no longer belong to it.
    image->setPaddings(10, 10, 10, 15);
    for (const Point inside : {Point{-10, -10}, Point{49.5, 34.5}}) EXPECT_TRUE(image->hitTest(inside, true));
    for (const Point outside : {Point{50, 0}, Point{0, 35}}) EXPECT_FALSE(image->hitTest(outside, true));
    image->setTouchable(false);
    EXPECT_FALSE(image->hitTest({5, 5}, true));
}

TEST(AlignmentUtil, placesOneThingByAnother) {
    using namespace AlignmentUtil;
    velum::Quad reference(31, 31), object(10, 10);
    reference.setPosition(100, 50);
    const auto place = [&] { return Point{object.x(), object.y()}; };

    alignMiddleOf(object, reference);
    // 100 + (31 - 10) / 2 = 110.5, rounded down.
    EXPECT_EQ(place(), (Point{110, 60}));
    alignRightOf(object, reference);
    EXPECT_EQ(place(), (Point{135, 50}));
    alignLeftWithYMarginOf(object, reference, 7, -1);
    // The margin is added to the coordinate: 100 - 10 - 1 = 89. Where none is given it is 4, also
    // on the left and above, hence 100 - 10 + 4 = 94 further down.
    EXPECT_EQ(place(), (Point{89, 57}));
    alignBelowWithXMarginOf(object, reference, 2);
    EXPECT_EQ(place(), (Point{102, 85}));
    alignAboveOf(object, reference);
    EXPECT_EQ(place(), (Point{100, 44}));
    alignLeftOf(object, reference);
    EXPECT_EQ(place(), (Point{94, 50}));
    alignBelowOf(object, reference);
    EXPECT_EQ(place(), (Point{100, 85}));
    alignAccordingToPositionOf(object, reference, 5, 6);
    EXPECT_EQ(place(), (Point{105, 56}));
    alignMiddleXAxisAndHeightAccordingToPositionOf(object, reference);
    EXPECT_EQ(place(), (Point{110, 54}));
    alignMiddleYAxisAndWidthAccordingToPositionOf(object, reference);
    EXPECT_EQ(place(), (Point{104, 60}));

    velum::Quad small(3, 3);
    small.setPosition(100, 50);
    alignMiddleOf(object, small);
    // 100 + (3 - 10) / 2 = 96.5 goes down to 96. Cutting the half difference of -3.5 towards zero
    // would give 97.
    EXPECT_EQ(place(), (Point{96, 46}));
}
