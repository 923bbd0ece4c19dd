// What arrives on the screen, through the GPU.
#include <gtest/gtest.h>

#include "Allocations.h"
#include "Screen.h"
#include "velum/ColorMatrixFilter.h"
#include "velum/Image.h"
#include "velum/Quad.h"
#include "velum/TextRenderer.h"
#include "velum/controls/ProgressBar.h"

using namespace velum;

namespace {

// Packs the first three bytes as 0xRRGGBB, so that they compare with the colours given to a Quad;
// the fourth byte, the alpha, is dropped.
std::uint32_t at(const platform::Picture& picture, int x, int y) {
    const std::uint8_t* p = picture.at(x, y);
    return static_cast<std::uint32_t>(p[0] << 16 | p[1] << 8 | p[2]);
}

}  // namespace

TEST(Pixels, filtersChangeColours) {
    Screen screen;
    struct Case {
        const char* what;
        std::function<void(ColorMatrixFilter&)> change;
        std::uint32_t color;
    };
    // All start from FF, 80, 00. Half a step of brightness moves a channel by about 128 and the
    // ends clamp: up gives FF, FF, 80 and down gives 80, 00, 00. The grey fits the usual luma
    // weights: 0.299 * 255 + 0.587 * 128 is about 151, which is 0x97; the red tint keeps that
    // value in red alone.
    const Case cases[] = {
        {"unchanged", [](auto&) {}, 0xFF8000},
        {"grey", [](auto& f) { f.adjustSaturation(-1); }, 0x979797},
        {"brighter", [](auto& f) { f.adjustBrightness(0.5); }, 0xFFFF80},
        {"darker", [](auto& f) { f.adjustBrightness(-0.5); }, 0x800000},
        {"tinted", [](auto& f) { f.tint(0xFF0000); }, 0x970000},
        {"a reset drops what was before",
         [](auto& f) { f.tint(0xFF0000), f.reset(), f.adjustBrightness(0.5); }, 0xFFFF80},
    };
    int x = 0;
    for (const Case& c : cases) {
        auto quad = screen.stage.add<Quad>(10, 10, 0xFF8000);
        // The quads stand side by side, ten px each, so one screenshot serves all cases; below, x
        // + 5 reads the middle of a quad, away from its edges.
        quad->setX(10 * x++);
        auto filter = std::make_shared<ColorMatrixFilter>();
        c.change(*filter);
        quad->setFilter(filter);
    }
    const platform::Picture picture = screen.picture();
    x = 0;
    for (const Case& c : cases) {
        const std::uint32_t seen = at(picture, 10 * x++ + 5, 5);
        // Compared channel by channel, since half of 255 may be rounded either way; a difference
        // of one in the packed number would mean something else in red than in blue.
        for (int shift : {0, 8, 16})
            EXPECT_NEAR(seen >> shift & 255, c.color >> shift & 255, 1) << c.what << std::hex << " " << seen;
    }
}

TEST(Pixels, aChangeOfASharedFilterIsSeen) {
    Screen screen;
    auto filter = std::make_shared<ColorMatrixFilter>();
    for (int x : {0, 10}) {
        auto quad = screen.stage.add<Quad>(10, 10, 0);
        quad->setX(x);
        quad->setFilter(filter);
    }
    // This picture has to be drawn before the change: it gives the renderer a chance to keep the
    // old matrix, which the next picture would then reveal.
    EXPECT_EQ(at(screen.picture(), 5, 5), 0u);
    filter->adjustBrightness(1);
    const platform::Picture picture = screen.picture();
    EXPECT_EQ(at(picture, 5, 5), 0xFFFFFFu);
    EXPECT_EQ(at(picture, 15, 5), 0xFFFFFFu);
}

// Texts share a page, and a free place there keeps what was in it.
TEST(Pixels, aTextShowsNothingOfTheOneBeforeIt) {
    Screen screen;
    // A black ground over the whole stage, so that a pixel other than 0 can come from the text
    // alone.
    screen.stage.add<Quad>(1136, 640, 0);
    auto text = screen.stage.add<TextRenderer>("HHHHHHHH");
    text->setElementFormat({.size = 100});
    // Draws the big letters once, so that they really get into the page before the smaller text
    // takes their place.
    screen.picture();

    text->setElementFormat({.size = 40});
    text->setText("-----------");
    text->setScale(0.73);
    // The odd scale and the quarter px steps let the samples fall differently between the texels,
    // so that remains at the border of a glyph would show in one of the pictures.
    for (const double y : {100.0, 100.25, 100.5, 100.75}) {
        text->setPosition(100, y);
        const platform::Picture picture = screen.picture();
        int strangers = 0;
        // Rows 115 to 135 are left out, as the dashes themselves are there; whatever is lit above
        // or below them is a stranger.
        for (int row = 90; row < 160; ++row)
            for (int column = 90; column < 200; ++column)
                strangers += (row < 115 || row > 135) && at(picture, column, row) != 0;
        EXPECT_EQ(strangers, 0) << y;
    }
}

TEST(Pixels, texturesKeepTheirColoursAndTexelsStaySharp) {
    Screen screen;
    platform::Picture checks(4, 4, platform::Picture::Order::bgra);
    for (int i = 0; i < 16; ++i) {
        std::uint8_t* p = checks.at(i % 4, i / 4);
        // Blue, green, red, alpha. Blue and green differ, so swapped channels would be noticed,
        // and red alternates like a chessboard: texel (0, 0) has 0x30, (1, 0) has 0xFF and (3, 3)
        // has 0x30 again.
        p[0] = 0x10, p[1] = 0x20, p[2] = (i + i / 4) % 2 ? 0xFF : 0x30, p[3] = 0xFF;
    }
    screen.stage.add<Image>(Texture::fromPicture(checks))->setPosition(7.4, 3.3);
    const platform::Picture picture = screen.picture();
    EXPECT_EQ(at(picture, 7, 3), 0x302010u);
    EXPECT_EQ(at(picture, 8, 3), 0xFF2010u);
    EXPECT_EQ(at(picture, 10, 6), 0x302010u);
    EXPECT_EQ(at(picture, 11, 6), 0u);
}

// It may be drawn together with the pictures of any texture that begins with white.
TEST(Pixels, aColourStaysAmongPictures) {
    Screen screen;
    platform::Picture dark(64, 64);
    // Opaque black but for the first texel, whose four bytes are 255. If the quad took its white
    // from another place in this texture, its colour would turn black.
    for (std::size_t i = 0; i < dark.pixels.size(); ++i) dark.pixels[i] = i < 4 || i % 4 == 3 ? 255 : 0;
    screen.stage.add<Image>(Texture::fromPicture(dark))->setX(100);
    screen.stage.add<Quad>(50, 50, 0xFF8000);
    EXPECT_EQ(at(screen.picture(), 25, 25), 0xFF8000u);
}

// A fine pattern becomes the grey that it is from far away, whichever texels a px would hit.
TEST(Pixels, aSmallPictureShowsAllOfItsTexels) {
    Screen screen;
    platform::Picture stripes(64, 64, platform::Picture::Order::bgra);
    for (int i = 0; i < 64 * 64; ++i) {
        std::uint8_t* p = stripes.at(i % 64, i / 64);
        // Columns 0 and 3 of each four are white, 1 and 2 black. At a quarter of the size a px
        // covers one such group, whose mean is about 128. A single texel would give 0 or 255, and
        // a blend of the middle two plain black.
        p[0] = p[1] = p[2] = (i + 1) % 4 < 2 ? 0xFF : 0;
        p[3] = 0xFF;
    }
    const auto texture = Texture::fromPicture(stripes);
    for (const bool isFiltered : {false, true}) {
        const auto image = screen.stage.add<Image>(texture);
        image->setScale(1.0 / 4);
        image->setX(isFiltered ? 20 : 0);
        if (isFiltered) image->setFilter(std::make_shared<ColorMatrixFilter>());
    }
    const platform::Picture picture = screen.picture();
    for (int x : {2, 3, 5, 22, 23, 25}) EXPECT_NEAR(at(picture, x, 4) & 255, 128, 20) << x;
}

TEST(Pixels, aSteadyFrameAllocatesNothing) {
    Screen screen;
    auto texture = Texture::fromPicture(platform::Picture(64, 64));
    auto panel = screen.stage.add<Container>();
    panel->setClipRect(Rect{0, 0, 500, 500});
    std::vector<std::shared_ptr<DisplayObject>> moving;
    for (int i = 0; i < 100; ++i) {
        moving.push_back(panel->add<Image>(texture));
        moving.push_back(panel->add<TextRenderer>("Text"));
    }
    auto bar = panel->add<ProgressBar>();
    bar->setFillSkin(std::make_shared<Quad>(100, 10));
    bar->setRange(0, 100);
    screen.juggler().tween(panel, 100).x(50);
    // Moves all objects and the bar, so that no frame can be a mere repetition. It calls step
    // itself instead of Screen::frame, which keeps the rest of a loop turn out of the count.
    const auto frame = [&](int i) {
        bar->setValue(i);
        for (std::size_t k = 0; k < moving.size(); ++k)
            moving[k]->setPosition(static_cast<double>(k * 7 + i), 10.0 * i);
        screen.clock.advance(16);
        screen.velum().step();
    };
    // Warms up: buffers and caches may grow during these ten frames. The next ten repeat the same
    // positions and must get by with what is there.
    for (int i = 0; i < 10; ++i) frame(i);
    const int before = allocations;
    for (int i = 0; i < 10; ++i) frame(i);
    EXPECT_EQ(allocations - before, 0);
}
