/*
 * Paints small scenes into a Painter and checks the quads and batches that come out, with no
 * picture to compare. Each test changes the stage and calls paint(), which begins, walks the stage
 * and ends anew. The corners of a quad are numbered top left, top right, bottom left and bottom
 * right, and many checks rest on that order.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "velum/Image.h"
#include "velum/Painter.h"
#include "velum/Quad.h"
#include "velum/Velum.h"

using namespace velum;

namespace {

class PainterTest : public testing::Test {
protected:
    PainterTest() {
        // Two textures from separate pictures, so quads that use different ones can't share a
        // batch.
        for (auto& texture : textures) texture = Texture::fromPicture(platform::Picture(64, 64));
    }
    std::shared_ptr<Image> image(int texture, double x, double y) {
        auto made = stage.add<Image>(textures[texture]);
        made->setPosition(x, y);
        return made;
    }
    // Returns the same painter each time, so a reference to its quads shows the newest painting,
    // not the one it was taken from.
    const Painter& paint() {
        painter.begin(1, {1000, 600});
        painter.child(stage);
        painter.end();
        return painter;
    }
    // Adds up both triangles of each quad. The absolute value makes the direction of the corners
    // irrelevant, and a quad folded into a triangle counts correctly, as its other half is zero.
    double area() {
        double sum = 0;
        for (const DrawnQuad& quad : paint().quads()) {
            const auto triangle = [&](int a, int b, int c) {
                const Corner &p = quad.corners[a], &q = quad.corners[b], &r = quad.corners[c];
                return std::abs((q.x - p.x) * (r.y - p.y) - (q.y - p.y) * (r.x - p.x)) / 2;
            };
            sum += triangle(0, 1, 2) + triangle(1, 3, 2);
        }
        return sum;
    }

    Velum velum;
    // Refers into velum, so it must be declared after it.
    Stage& stage = velum.stage();
    std::shared_ptr<Texture> textures[2];
    Painter painter;
};

}  // namespace

// A row of buttons with a text on each: skins and texts lie in two textures.
TEST_F(PainterTest, neighboursShareTheirBatches) {
    // Each text, from 20 to 84, covers only its own skin, from 0 to 64, and not the next at 100.
    // All skins can therefore go first and all texts after them: two batches instead of twenty.
    for (int i = 0; i < 10; ++i) {
        image(0, i * 100, 0);
        image(1, i * 100 + 20, 0);
    }
    EXPECT_EQ(paint().batches().size(), 2u);
    EXPECT_EQ(painter.batches()[0].quadCount, 10);
    for (int i = 0; i < 10; ++i) EXPECT_EQ(painter.quads()[10 + i].corners[0].x, i * 100 + 20);
}

TEST_F(PainterTest, whatCoversSomethingIsDrawnAfterIt) {
    image(0, 0, 0);
    image(1, 10, 10);
    // Has the first picture's texture but covers the second, so it can't move forward into the
    // first batch.
    image(0, 20, 20);
    EXPECT_EQ(paint().batches().size(), 3u);
}

TEST_F(PainterTest, clipsCutPicturesAndTheirTexels) {
    auto panel = stage.add<Container>();
    panel->setScale(2);
    // In the panel's units, 16 to 64 of the picture remain across and 0 to 32 down. Doubled, that
    // is 32 to 128 and 0 to 64 on the screen, and the texels start at 16 / 64 = 0.25.
    panel->setClipRect(Rect{16, 0, 100, 32});
    panel->add<Image>(textures[0]);
    ASSERT_EQ(paint().quads().size(), 1u);
    const DrawnQuad& quad = painter.quads()[0];
    EXPECT_EQ(quad.corners[0].x, 32);
    EXPECT_EQ(quad.corners[0].u, 0.25f);
    EXPECT_EQ(quad.corners[3].x, 128);
    EXPECT_EQ(quad.corners[3].y, 64);
    EXPECT_EQ(quad.corners[3].v, 0.5f);

    panel->setPosition(-200, 0);
    EXPECT_TRUE(paint().quads().empty());  // outside of the screen
}

TEST_F(PainterTest, aMaskShowsItsPolygonOnly) {
    auto panel = stage.add<Container>();
    panel->setPosition(50, 50);
    panel->add<Quad>(100, 100);
    struct Case {
        const char* what;
        std::vector<Point> polygon;
        double area;
    };
    // The polygons are in the panel's units, over a square of 100. The first leaves out the upper
    // left quarter, so it bends inwards at (50, 50) and 7500 remain. The third covers the upper
    // right quarter wholly and nothing else of the square.
    const Case cases[] = {
        {"three quarters of a pie", {{50, 50}, {50, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 50}}, 7500},
        {"the other way round", {{50, 50}, {0, 50}, {0, 100}, {100, 100}, {100, 0}, {50, 0}}, 7500},
        {"it may reach beyond the pictures", {{50, 50}, {50, -500}, {550, 50}}, 2500},
        {"all of it", {{-10, -10}, {200, -10}, {200, 200}, {-10, 200}}, 10000},
    };
    for (const Case& c : cases) {
        panel->setMask(c.polygon);
        EXPECT_NEAR(area(), c.area, 0.01) << c.what;
    }
    panel->setMask(cases[0].polygon);
    // This clip is in the stage's units and leaves the left half of the panel, which stands at 50.
    // The mask has taken the upper quarter of that half, so 2500 remain.
    stage.setClipRect(Rect{50, 50, 50, 100});
    EXPECT_NEAR(area(), 2500, 0.01) << "inside a clip";
}

TEST_F(PainterTest, whatTurnsIsSeenInPerspective) {
    const auto card = stage.add<Container>();
    // The helper puts the picture on the stage; addChild then moves it into the card.
    card->addChild(image(0, 0, 0));
    card->setPivotX(32), card->setPivotY(32);
    card->setPosition(500, 300);
    EXPECT_EQ(paint().quads().size(), 1u);
    // At 60 degrees the width of 64 shrinks to 64 * 0.5 = 32. The card is now cut into strips, as
    // its height differs from one side to the other.
    card->setTurn(std::numbers::pi / 3);
    const std::vector<DrawnQuad>& strips = paint().quads();
    const auto heightAt = [](const Corner& top, const Corner& bottom) { return bottom.y - top.y; };
    const DrawnQuad &first = strips.front(), &last = strips.back();
    EXPECT_GT(heightAt(first.corners[0], first.corners[2]), 66) << "it comes nearer on one side";
    EXPECT_LT(heightAt(last.corners[1], last.corners[3]), 62);
    EXPECT_NEAR(last.corners[1].x - first.corners[0].x, 32, 0.2);
    for (const DrawnQuad& strip : strips)
        if (strip.corners[0].u == 0.5f) {
            EXPECT_EQ(strip.corners[0].x, 500) << "the middle stays there";
        }
}

TEST_F(PainterTest, aFlattenedContainerLooksAsItDid) {
    auto panel = stage.add<Container>();
    auto dot = panel->add<Quad>(10, 10, 0xFF0000);
    dot->setAlpha(0.5);
    panel->add<Image>(textures[0])->setPosition(20, 0);
    // Keeps the contents as they are now, so the green set next doesn't show. The panel's own
    // place and alpha still apply.
    panel->flatten();
    dot->setColor(0x00FF00);
    panel->setPosition(100, 0);
    panel->setAlpha(0.5);
    ASSERT_EQ(paint().quads().size(), 2u);
    EXPECT_EQ(painter.quads()[0].corners[0].x, 100);
    // The alphas multiply to 0.25, which is 0x40 in the top byte. The colour is multiplied by it
    // too, and red lies in the lowest byte.
    EXPECT_EQ(painter.quads()[0].corners[0].color, 0x40000040u);
    panel->flatten();
    EXPECT_EQ(paint().quads()[0].corners[0].color, 0x40004000u);
}

TEST_F(PainterTest, trimmedPicturesKeepTheirPlace) {
    // The frame says that the whole picture is 24 by 20 and that the cut-out of 16 by 16 lies at
    // (4, 2) in it. The size comes from the frame, the corners from the cut-out.
    auto trimmed = Texture::region(textures[0], {8, 0, 16, 16}, Rect{-4, -2, 24, 20});
    auto shown = stage.add<Image>(trimmed);
    EXPECT_EQ(shown->width(), 24);
    const DrawnQuad& quad = paint().quads()[0];
    EXPECT_EQ(quad.corners[0].x, 4);
    EXPECT_EQ(quad.corners[0].y, 2);
    EXPECT_EQ(quad.corners[3].x, 20);
    EXPECT_EQ(quad.corners[0].u, 0.125f);
}

TEST_F(PainterTest, unscaledPicturesStandOnWholePixels) {
    // Both edges land on whole pixels: 0.4 goes to 0 and 0.5 to 1, and the height stays 1, so a
    // thin line doesn't blur.
    stage.add<Quad>(10, 1)->setPosition(0.4, 0.5);
    auto line = stage.add<Quad>(10, 1);
    line->setPosition(20, 20.3);
    line->setScaleY(0.3);
    paint();
    EXPECT_EQ(painter.quads()[0].corners[0].x, 0);
    EXPECT_EQ(painter.quads()[0].corners[0].y, 1);
    EXPECT_EQ(painter.quads()[0].corners[3].y, 2);
    EXPECT_NEAR(painter.quads()[1].corners[0].y, 20.3, 1e-4);  // scaled ones move smoothly
}
