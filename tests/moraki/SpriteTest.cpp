/*
 * Follows a sprite from its place in the world to its quad on the screen: projection, children,
 * trimmed and turned pictures, touch, tints, layers, depth order and pooling. The tests that look
 * at quads or at what a layer shows let a pass go by first and then read the result with drawn()
 * or shown(). Positions, touch and tints are read straight after the change, without a pass.
 * Several tests are one long story in which each step builds on the state that the last one left.
 */
#include "moraki/GameSprite.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "Scene.h"
#include "base/Error.h"
#include "base/SimulationMath.h"
#include "moraki/BaseRender.h"
#include "moraki/FrameSetup.h"
#include "moraki/GameSpritePool.h"
#include "moraki/Viewport.h"

using namespace ComponentProvider;

namespace {

// Left, top, right and bottom of what is drawn, in canvas units from where the sprite stands.
std::vector<int> drawn(const GameSprite& sprite) {
    const QuadVertex* quad = sprite.gameRoot->render->quads.at(sprite.view->slot());
    // The extremes of all four corners, because a turned picture no longer has its first corner at
    // the top left.
    const auto [left, right] = std::minmax({quad[0].x, quad[1].x, quad[2].x, quad[3].x});
    const auto [top, bottom] = std::minmax({quad[0].y, quad[1].y, quad[2].y, quad[3].y});
    const Rect& camera = sprite.gameRoot->viewport->rect();
    // The vertices count from the corner of the camera, so the sprite's place is brought to the
    // same origin before the two are compared.
    const double x = sprite.position->projected->x - camera.x, y = sprite.position->projected->y - camera.y;
    std::vector<int> edges;
    // Whole numbers swallow the tiny errors that a rotation leaves.
    for (double edge : {left - x, top - y, right - x, bottom - y})
        edges.push_back(toInt32(roundHalfUp(edge)));
    return edges;
}

std::vector<std::string> shown(const Layer& layer) {
    std::vector<std::string> names;
    for (const GameSprite* sprite : layer.renderChildren()) names.push_back(sprite->view->assetId);
    return names;
}

}  // namespace

TEST(Projection, givesEachPointItsPlaceAndItsDepth) {
    const IsoProjection iso;
    // A cell along x goes 65 right and 39 down. The depth is the projected y and a thousandth of
    // the projected x, 39 + 0.065, so places in the same row of the screen still have an order.
    EXPECT_EQ(iso.transform({1, 0, 0}), Point3(65, 39, 39.065));
    EXPECT_EQ(iso.transform({0, 1, 0}), Point3(-65, 39, 38.935));
    EXPECT_EQ(iso.transform({0, 0, 1}), Point3(0, -104, 0)) << "height does not change the order";
    EXPECT_EQ(iso.reverse({65, 39}), Point3(1, 0));
    // The first point is taken from the place, 65 - 10 and 39 - 20, but not from the depth. The
    // second raises the depth alone: 39.065 + 39 is 78.065.
    EXPECT_EQ(IsoProjection({10, 20}, {0, 39}).transform({1, 0, 0}), Point3(55, 19, 78.065));
}

TEST(Position, childrenGoAlong) {
    Scene scene;
    auto parent = createParentGameSprite(*scene.root, {.point = {2, 1}, .projection = PROJECTION_ISO});
    auto child = createGameSprite(*parent, 3,
                                  {.point = {10, -12, 20}, .projection = PROJECTION_OFFSET, .assetId = "x"});
    parent->init();
    // The pointer is taken before the move to show that the point is changed in place. Whoever
    // follows a unit by its shared point relies on that.
    const std::shared_ptr<Point3> followed = parent->position->point;
    parent->position->move3(4, 4, 1);
    EXPECT_EQ(*followed, Point3(4, 4, 1));
    const Point3& place = *parent->position->projected;
    // An offset is subtracted, so -12 puts the child 12 lower. Its third number is no height but a
    // millionth of depth each, enough to order children without passing a neighbour of the parent.
    EXPECT_EQ(*child->position->projected, Point3(place.x - 10, place.y + 12, place.z + 20.0 / 1000000));

    parent->destroy();
    child->position->move(1, 1);
    EXPECT_EQ(*child->position->point, Point3(1, 1, 20))
        << "after its end it can be read, and harmlessly moved";
}

TEST(GpuImage, drawsTheTrimmedPictureInsideOfTheWholeOne) {
    Scene scene;
    auto sprite = scene.sprite();
    AtlasReference trimmed = *scene.picture("trimmed");
    // Of the 100 by 40 the margins leave 10 to 80 across and 5 to 25 down, as the right edge is
    // 100 - 20 and the lower one 40 - 15.
    trimmed.frameX = 10, trimmed.frameY = 5, trimmed.frameXR = -20, trimmed.frameYR = -15;

    struct Case {
        const char* what;
        std::function<void()> change;
        std::vector<int> edges;
        int boxWidth, boxHeight;
    };
    TransformationMatrix& matrix = *sprite->matrix;
    // The cases run in this order and pile up: the mirrored picture, from 100 - 80 to 100 - 10,
    // stays for the rest. Doubled about the middle at 50, its edges 20 and 90 become -10 and 130.
    // The box follows the whole picture, so trimming does not change it.
    const Case cases[] = {
        {"whole", [] {}, {0, 0, 100, 40}, 100, 40},
        {"trimmed", [&] { sprite->view->setAtlasReference(&trimmed); }, {10, 5, 80, 25}, 100, 40},
        {"mirrored", [&] { sprite->view->setAtlasReference(trimmed.yReflect()); }, {20, 5, 90, 25}, 100, 40},
        {"twice as large about its middle", [&] { matrix.scale(2, 2); }, {-10, -10, 130, 30}, 200, 80},
        {"back, and a quarter turn",
         [&] {
             // The doubling is undone first. About the middle (50, 20) the picture reaches from
             // -30 to 40 across and -15 to 5 down; the quarter turn makes that -5 to 15 across and
             // -30 to 40 down.
             matrix.resetTransformation();
             matrix.rotate(simulation::pi / 2);
         },
         {45, -10, 65, 60},
         40,
         100},
        {"and moved on",
         [&] {
             matrix.applyMatrix({1, 0, 0, 1, 5, 0});
         },
         {50, -10, 70, 60},
         40,
         100},
    };
    for (const Case& c : cases) {
        c.change();
        // The quad and the box are read after a pass, which brings them up to date with the
        // change.
        scene.run();
        EXPECT_EQ(drawn(*sprite), c.edges) << c.what;
        EXPECT_NEAR(sprite->bounds->width, c.boxWidth, 1e-9) << c.what;
        EXPECT_NEAR(sprite->bounds->height, c.boxHeight, 1e-9) << c.what;
    }
}

TEST(GpuImage, isTouchedWhereItsAtlasSaysSo) {
    Scene scene;
    auto sprite = scene.sprite();
    AtlasReference trimmed = *scene.picture("trimmed");
    // The picture now covers 10 to 14 across and 5 to 7 down. Left and upper edges belong to it,
    // right and lower ones do not.
    trimmed.x = 3, trimmed.y = 1, trimmed.atlasWidth = 4, trimmed.atlasHeight = 2;
    trimmed.frameX = 10, trimmed.frameY = 5;
    const auto touches = [&](const AtlasReference* picture, Point at) {
        sprite->view->setAtlasReference(picture);
        return sprite->view->hitTest(at);
    };
    EXPECT_TRUE(touches(&trimmed, {13.9, 6.9})) << "without a mask all of it";
    EXPECT_FALSE(touches(&trimmed, {14, 6}));
    EXPECT_FALSE(touches(&trimmed, {9.9, 5}));

    // One bit for each texel, row by row, lowest bit first: 1 * 10 + 3 is bit 13, which is bit 5
    // of byte 1. The point (10.5, 5.9) lies in the first texel of the picture, and that is (3, 1)
    // in the atlas.
    scene.atlas.hit = {.source = {0, 1 << 5, 0}, .width = 10, .height = 2};  // the texel (3, 1)
    EXPECT_TRUE(touches(&trimmed, {10.5, 5.9}));
    EXPECT_FALSE(touches(&trimmed, {11, 5}));
    EXPECT_FALSE(touches(&trimmed, {10, 6})) << "beyond the mask";
    // Mirrored, the first texel of the four is the last one, so the touch is 3 further right.
    const double mirrored = trimmed.yReflect()->frameX;
    EXPECT_TRUE(touches(trimmed.yReflect(), {mirrored + 3, 5}));
    EXPECT_FALSE(touches(trimmed.yReflect(), {mirrored, 5}));
}

// A missing picture, a component that fails in every pass and more sprites than there is room for.
TEST(Scene, saysOnceWhatIsWrongAndGoesOn) {
    struct Broken : Behavior {
        void update() override { throw Error("ouch"); }
    };
    // Has to start before the first sprite with a missing picture is made, or its message would be
    // lost.
    testing::internal::CaptureStderr();
    Scene scene;
    auto strange = scene.sprite({}, 3, "no such picture");
    scene.sprite({}, 3, "no such picture");
    EXPECT_EQ(strange->view->reference()->name, "missing_texture");
    strange->install<Broken>();

    const int room = QuadBuffer::MAX_VERTEX_COUNT / 4;
    std::vector<std::shared_ptr<GameSprite>> crowd;
    // A quad takes four vertices. Three sprites beyond the room make sure that the lack of it
    // comes up more than once.
    for (int i = 0; i < room + 3; ++i) crowd.push_back(scene.sprite());
    EXPECT_EQ(crowd.back()->view->slot(), QuadBuffer::none);
    scene.run(3);
    const std::string said = testing::internal::GetCapturedStderr();
    // One line for the picture missing twice, one for the component failing in three passes and
    // one for the full buffer.
    EXPECT_EQ(std::count(said.begin(), said.end(), '\n'), 3) << said;

    const int freed = crowd.front()->view->slot();
    crowd.front()->destroy();
    EXPECT_EQ(scene.sprite()->view->slot(), freed);
}

TEST(FilterManager, mixesItsFilters) {
    Scene scene;
    auto parent = createParentGameSprite(*scene.root, {});
    auto child = createGameSprite(*parent, 3, {.assetId = "x"});
    parent->init();
    const FilterManager& seen = *child->filter;
    const auto tint = [&] { return seen.currentTint(); };

    auto half = parent->filter->applyFilterAlpha(0.5);
    EXPECT_EQ(tint(), 0xFFFFFF7F) << "127.5 is cut";
    // Filters multiply: half of a half is a quarter of 255, cut to 63, which is 0x3F.
    auto again = parent->filter->applyFilterAlpha(0.5);
    EXPECT_EQ(tint(), 0xFFFFFF3F);
    half->removeFilterFromAllMembers();
    again->removeFilterFromAllMembers();
    EXPECT_EQ(tint(), 0xFFFFFFFF);

    auto bright = parent->filter->applyFilterEffect(FilterManager::BLINK_BLACK);
    auto red = child->filter->applyFilterRGBA(0xFF9999FF);
    // The parent's effect stands above the low byte and the flags within it, so the child shows
    // the effect of the one and the colour of the other.
    EXPECT_EQ(child->view->programId(), 0x0300u | GpuImage::TINTED | GpuImage::PREMULTIPLIED_ALPHA);
    EXPECT_EQ(seen.currentType(), FilterManager::BLINK_BLACK);
    // Changing the field does nothing visible by itself; the members take it over with the update
    // that follows.
    red->r = 7;
    red->updateFilterAllMembers();
    EXPECT_EQ(tint(), 0xFF9999FF) << "no more than all of it";
    child->filter->applyFilterEffect(9);
    EXPECT_EQ(child->view->programId() >> 8, 3u) << "there is no such way of drawing: the old one stays";

    child->destroy();
    // A destroyed sprite leaves its filters. The red one had no other member, while the other
    // still has the parent.
    EXPECT_TRUE(red->members().empty());
    EXPECT_EQ(bright->members().size(), 1u);
    bright->updateFilterAllMembers();

    // Every byte must survive the way to a factor and back. As tints are cut and not rounded, a
    // product slightly too small would come out one lower. Red and blue carry the byte, and green
    // stays 0.
    for (std::uint32_t byte = 0; byte < 256; ++byte) {
        auto filter = parent->filter->applyFilterRGB(byte << 16 | byte);
        EXPECT_EQ(parent->filter->currentTint(), byte << 24 | byte << 8 | 0xFF);
        filter->removeFilterFromAllMembers();
    }
}

TEST(Layer, drawsWhatIsOnTheScreenFromFarToNear) {
    Scene scene;
    Layer &main = *scene.root->layers[3], &floor = *scene.root->layers[1];
    auto near = scene.sprite({3, 3}, 3, "near"), far = scene.sprite({-3, -3}, 3, "far");
    // This one is 65 * 44 = 2860 to the right of the middle and no lower, so it is beyond the side
    // of the screen.
    auto outside = scene.sprite({22, -22}, 3, "outside");
    scene.run();
    EXPECT_EQ(shown(main), (std::vector<std::string>{"far", "near"}));
    EXPECT_TRUE(outside->isCulled());

    // The projected y of near is now -312 and that of far -234, so near is drawn first in spite of
    // its name.
    near->position->move(-4, -4);
    outside->position->move(0, 0);
    scene.run();
    EXPECT_EQ(shown(main), (std::vector<std::string>{"near", "far", "outside"}));

    far->view->changeLayer(1);
    near->view->changeLayer(1);
    scene.run();
    EXPECT_EQ(shown(main), (std::vector<std::string>{"outside"}));
    EXPECT_EQ(shown(floor), (std::vector<std::string>{"far", "near"})) << "as they came";
    // This layer keeps the order of arrival until it is told to sort.
    floor.sortAll();
    scene.run();
    EXPECT_EQ(shown(floor), (std::vector<std::string>{"near", "far"}));

    near->destroy();
    scene.run();
    EXPECT_EQ(shown(floor), (std::vector<std::string>{"far"}));
}

TEST(ZSort, sortsAndMixesEqualDepthsAlwaysInTheSameWay) {
    Scene scene;
    std::vector<std::shared_ptr<GameSprite>> sprites;
    for (int i = 0; i < 16; ++i) {
        auto sprite = createParentGameSprite(*scene.root, {});
        // The depths are simply 0, 1, 2, 0, 1, 2 and so on, as 7 leaves 1 when divided by 3. Six
        // sprites share depth 0, and five each share 1 and 2.
        sprite->position->projected->z = i * 7 % 3;
        sprites.push_back(std::move(sprite));
    }
    std::vector<GameSprite*> order;
    for (const auto& sprite : sprites) order.push_back(sprite.get());
    ZSort::sort(order);
    std::vector<int> places;
    for (const GameSprite* sprite : order)
        places.push_back(static_cast<int>(
            std::find_if(sprites.begin(), sprites.end(), [&](auto& s) { return s.get() == sprite; }) -
            sprites.begin()));
    // Equal depths do not keep their order: a stable sort would begin with 0, 3, 6, 9, 12, 15. The
    // exact mixture is pinned, so another algorithm cannot simply take the place of this one.
    EXPECT_EQ(places, (std::vector<int>{0, 15, 3, 12, 6, 9, 13, 10, 7, 4, 1, 8, 5, 11, 2, 14}));
}

TEST(GameSpritePool, givesBackTheOneReturnedLast) {
    Scene scene;
    GameSpritePool pool([&] { return scene.sprite(); }, 2);
    auto a = pool.newSprite(), b = pool.newSprite();
    EXPECT_EQ(pool.newSprite(), nullptr);
    pool.destroyGameSprite(a);
    pool.destroyGameSprite(b);
    // Returned sprites leave their layer while they wait in the pool.
    EXPECT_TRUE(scene.root->layers[3]->allChildren().empty());
    EXPECT_EQ(pool.newSprite(), b);
    EXPECT_EQ(scene.root->layers[3]->allChildren().size(), 1u);
    pool.reset();
    // Without the reset a would be next. The test still holds a, so a new sprite cannot happen to
    // get its address.
    EXPECT_NE(pool.newSprite(), a);
}
