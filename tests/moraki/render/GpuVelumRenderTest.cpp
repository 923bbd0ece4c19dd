/*
 * Draws small scenes on the platform's stage and compares single pixels of the screenshot with
 * numbers worked out by hand; other tests inject touches and look at clicks and zoom. A test makes
 * a Screen, hands its Velum to a GameRoot through drawnBy() and calls update(), after which the
 * frame is already presented and pixel() can read it. The render keeps a reference to the Velum,
 * so the Screen is declared first and the root destroyed before it goes.
 */
#include "SourceFolder.h"
#include "moraki/render/GpuVelumRender.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#include "Crowd.h"
#include "base/Error.h"
#include "moraki/BaseInteract.h"
#include "moraki/render/SceneTouches.h"
#include "moraki/render/ShownAtOnce.h"
#include "velum/Quad.h"
#include "velum/Screen.h"

namespace {

using Color = std::array<double, 4>;

SceneOptions drawnBy(velum::Velum& velum) {
    // 0x4D is 77, and 77 / 255 is about 0.3, the background that the expectations below reckon
    // with.
    velum.stage().setColor(0x4D4D4D);
    return {.makeRender = [&velum] { return std::make_shared<ShownAtOnce>(velum); }};
}

// A picture of 64 × 64 that is an atlas by itself.
struct Sheet {
    // The reference points at this object's own atlas, so a copied Sheet would still point into
    // the one it came from. It says 64 × 64 whatever the picture measures.
    explicit Sheet(const platform::Picture& picture, bool premultiplied = true)
        : atlas{.texture = platform::makeTexture(picture),
                .premultipliedAlpha = premultiplied,
                .loaded = true} {
        reference.uMax = reference.vMax = 1;
        reference.width = reference.height = 64;
        reference.atlas = &atlas;
    }
    const MorakiAtlas atlas;
    AtlasReference reference;
};

// Takes a new screenshot at each call. Swapping the outer bytes of BGRA makes index 0 red and
// index 2 blue on either kind of stage.
Color pixel(Point at) {
    const platform::Picture screen = platform::theStage().screenshot();
    const std::uint8_t* p = screen.at(static_cast<int>(at.x), static_cast<int>(at.y));
    Color color{p[0] / 255.0, p[1] / 255.0, p[2] / 255.0, p[3] / 255.0};
    if (screen.order == platform::Picture::Order::bgra) std::swap(color[0], color[2]);
    return color;
}

}  // namespace

// What each way of drawing does to one texel, written down as its formula.
TEST(GpuVelumRender, drawsInSixteenWays) {
    const Color texel{0.4, 0.6, 0.2, 0.8}, tint{0.6, 0.4, 1, 0.8};
    constexpr int frame = 30;  // the pulse stands at a half
    const double p = 0.5, f = 0.75;
    // The weights add up to 1.351, so a bright texel may pass 1. This one gives 0.34 + 0.2322 +
    // 0.0228 = 0.595.
    const auto gray = [](const Color& c) { return 0.85 * c[0] + 0.387 * c[1] + 0.114 * c[2]; };

    for (int type = 0; type < 4; ++type)
        for (bool tinted : {false, true})
            for (bool premultiplied : {false, true}) {
                Color c = tinted ? tint : Color{1, 1, 1, 1};
                // A premultiplied tint carries its alpha in each channel: 0.6, 0.4, 1 become 0.48,
                // 0.32, 0.8.
                if (premultiplied)
                    for (int i = 0; i < 3; ++i) c[static_cast<std::size_t>(i)] *= c[3];
                const Color& t = texel;
                const double g = gray(t);
                const Color drawn =
                    type == 0   ? Color{t[0] * c[0], t[1] * c[1], t[2] * c[2], t[3] * c[3]}
                    : type == 1 ? Color{t[0] * c[0], t[1] * c[1] * 0.75, t[2] * c[2] * f, t[3] * c[3] * p}
                    : type == 2 ? Color{g * c[0], g * c[1], g * c[2], t[3] * c[3]}
                    : tinted    ? Color{f * g * c[0], f * g * c[1], f * g * c[2], t[3] * c[3]}
                                : Color{f * t[0], f * t[1], f * t[2], t[3]};

                Screen screen;
                platform::Picture picture(64, 64);
                // One color everywhere, so filtering cannot change what is read. The values are
                // whole bytes, 102, 153, 51 and 204, and lose nothing by rounding.
                for (std::size_t i = 0; i < picture.pixels.size(); ++i)
                    picture.pixels[i] = static_cast<std::uint8_t>(std::lround(texel[i % 4] * 255));
                const Sheet sheet(picture, premultiplied);

                auto root = std::make_shared<GameRoot>(drawnBy(screen.velum()));
                root->init();
                auto sprite = ComponentProvider::createGameSprite(*root, 3, {.reference = &sheet.reference});
                sprite->init();
                // The tint as RGBA: 0x99, 0x66, 0xFF and 0xCC are 0.6, 0.4, 1 and 0.8 of 255.
                sprite->filter->applyFilter(type, tinted ? 0x9966FFCC : 0xFFFFFFFF);
                root->frameNum = frame - 1;
                root->update();

                const Color seen = pixel({568 + 5, 320 + 5});
                for (std::size_t i = 0; i < 3; ++i) {
                    // Without premultiplied alpha the blending still has to multiply by it. Red in
                    // type 0, tinted, is 0.4 × 0.48 = 0.192 premultiplied and 0.4 × 0.6 × 0.64 =
                    // 0.1536 otherwise; 0.3 × 0.36 = 0.108 of background is added to both.
                    const double source = premultiplied ? drawn[i] : drawn[i] * drawn[3];
                    const double expected = std::min(1.0, source + 0.3 * (1 - drawn[3]));
                    EXPECT_NEAR(seen[i], expected, 0.012)
                        << "type " << type << " tinted " << tinted << " premultiplied " << premultiplied
                        << " channel " << i;
                }
                root->destroy();
            }
}

// Red on the left, blue on the right, and so large that most of it lies beyond the screen.
TEST(GpuVelumRender, cutsOffWhatLiesBeyondTheScreen) {
    Screen screen;
    platform::Picture picture(64, 64);
    // i / 4 % 64 is the column: 0 to 31 fill byte 0, red, the others byte 2, blue.
    for (std::size_t i = 0; i < picture.pixels.size(); i += 4)
        picture.pixels[i + (i / 4 % 64 < 32 ? 0 : 2)] = picture.pixels[i + 3] = 255;
    const Sheet sheet(picture);

    auto root = std::make_shared<GameRoot>(drawnBy(screen.velum()));
    root->init();
    root->viewport->zoomFixed(1);
    // Half the picture as offset puts the border of the two colors on the sprite's origin, so it
    // grows to both sides.
    auto sprite =
        ComponentProvider::createGameSprite(*root, 3, {.reference = &sheet.reference, .offset = {32, 32}});
    sprite->init();
    for (const bool mirrored : {false, true}) {
        // Else the second turn would scale what is already a hundred times as large.
        sprite->matrix->resetTransformation();
        sprite->matrix->scale(mirrored ? -100 : 100, 100);
        root->update();
        EXPECT_NEAR(pixel({568 - 100, 5})[mirrored ? 2 : 0], 1, 0.01);
        EXPECT_NEAR(pixel({568 + 100, 635})[mirrored ? 0 : 2], 1, 0.01);
    }
    root->destroy();
}

// Stripes of one texel each, read a little later than the sprite is there. Whoever leaves some out sees red
// or black where there is a dark red.
TEST(GpuVelumRender, mixesTheTexelsOfWhatIsFarAway) {
    Screen screen;
    platform::Picture picture(64, 64);
    for (std::size_t i = 0; i < picture.pixels.size(); i += 4) {
        // A row has an even number of texels, so the parity of the running index is that of the
        // column, and the stripes stand upright. Their mean is 0.5.
        picture.pixels[i] = i / 4 % 2 ? 255 : 0;
        picture.pixels[i + 3] = 255;
    }
    // Only a placeholder: its texture gets the stripes further down, under the same name, after
    // the sprite has been drawn once.
    const Sheet sheet(platform::Picture(1, 1));

    auto root = std::make_shared<GameRoot>(drawnBy(screen.velum()));
    root->init();
    auto sprite =
        ComponentProvider::createGameSprite(*root, 3, {.reference = &sheet.reference, .offset = {32, 32}});
    sprite->init();
    root->update();
    glBindTexture(GL_TEXTURE_2D, sheet.atlas.texture);
    // This writes level 0 alone, so the mixing has to come from the drawing.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 64, 64, 0, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    for (const double scale : {2.3, 4.6}) {
        root->viewport->zoomFixed(scale);
        for (int i = 0; i < 3; ++i) root->update();
        // At 4.6 the sprite is 64 / 4.6, about 14 points wide, from 561 to 575, and these eight
        // columns lie inside it. Neighbors are read because stripes would differ from one to the
        // next.
        for (double x = 564; x < 572; ++x) EXPECT_NEAR(pixel({x, 320})[0], 0.5, 0.02) << scale << ' ' << x;
    }
    root->destroy();
}

// ShownAtOnce draws the scene between clear() and step(), so the interface comes later and covers
// it. Beside the square the gray background must still show.
TEST(GpuVelumRender, liesBelowTheInterface) {
    Screen screen;
    auto red = screen.stage.add<velum::Quad>(100, 100, 0xFF0000);
    auto root = std::make_shared<GameRoot>(drawnBy(screen.velum()));
    root->init();
    root->update();
    EXPECT_NEAR(pixel({50, 50})[0], 1, 0.01);
    EXPECT_NEAR(pixel({500, 50})[0], 0.3, 0.01);
    root->destroy();
}

// A touch on the button must not reach the scene, and one beside it must. The same holds for the
// wheel, and a listener that throws must not leave the stage untouchable.
TEST(SceneTouches, belongToTheInterfaceOrToTheScene) {
    Screen screen;
    auto button = screen.stage.add<velum::Quad>(100, 100, 0xFF0000);
    auto root = std::make_shared<GameRoot>(drawnBy(screen.velum()));
    root->init();
    root->update();
    const SceneTouches touches(*root->userInteract, screen.velum());
    int clicks = 0;
    root->userInteract->click.add(&clicks, [&] { ++clicks; });

    using Phase = platform::Touch::Phase;
    // Both phases wait for the same frame, so a tap shorter than a frame has to count as well.
    const auto tap = [&](Point at) {
        platform::theStage().injectMouse(Phase::began, at);
        platform::theStage().injectMouse(Phase::ended, at);
        screen.frame();
    };
    tap({50, 50});
    EXPECT_EQ(clicks, 0);
    tap({500, 50});
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(screen.stage.isTouchable());
    // Only its address is used, to tell this listener from the one that counts.
    const int broken = 0;
    root->userInteract->click.add(&broken, [] { throw Error("a listener fails"); });
    tap({500, 50});
    EXPECT_TRUE(screen.stage.isTouchable()) << "else nothing could be touched any more";

    const double scale = root->viewport->scale();
    // The wheel brings no position of its own; the last move of the mouse decides what it turns
    // over.
    platform::theStage().injectMouse(Phase::moved, {50, 50});
    platform::theStage().injectWheel(1);
    screen.frame();
    EXPECT_EQ(root->viewport->scale(), scale) << "the wheel turned over a button";
    platform::theStage().injectMouse(Phase::moved, {500, 50});
    platform::theStage().injectWheel(1);
    screen.frame();
    EXPECT_LT(root->viewport->scale(), scale);
    root->destroy();
}

// Who holds the device by its edge has a thumb on the screen all the time, on a button or on the scene.
TEST(SceneTouches, theOtherHandPlaysOnBesideARestingFinger) {
    Screen screen;
    auto button = screen.stage.add<velum::Quad>(100, 100, 0xFF0000);
    auto root = std::make_shared<GameRoot>(drawnBy(screen.velum()));
    root->init();
    const SceneTouches touches(*root->userInteract, screen.velum());
    int clicks = 0;
    root->userInteract->click.add(&clicks, [&] { ++clicks; });

    using Phase = platform::Touch::Phase;
    // Each event gets its own frame, so the fingers move one after the other.
    const auto finger = [&](int id, Phase phase, Point at) {
        platform::theStage().injectFinger(id, phase, at);
        screen.frame(0.02);
    };
    // Each tap slips by 3 points, as a real finger does, and must still count. The count stays at
    // 3 afterwards, which the checks further down rely on.
    const auto clicksOfThreeTaps = [&] {
        clicks = 0;
        for (const double x : {400, 600, 800})
            finger(1, Phase::began, {x, 300}), finger(1, Phase::moved, {x + 3, 300}),
                finger(1, Phase::ended, {x + 3, 300});
        return clicks;
    };
    // The first thumb rests on the button, the second on the scene, each throughout its whole
    // turn.
    for (const Point thumb : {Point{50, 50}, Point{1000, 50}}) {
        finger(9, Phase::began, thumb);
        finger(1, Phase::began, {500, 300}), finger(1, Phase::moved, {600, 500});
        finger(1, Phase::ended, {600, 500});
        EXPECT_EQ(clicksOfThreeTaps(), 3) << "after a drag, " << thumb.x;

        // A known start, since the drag may have zoomed together with a thumb on the scene. The
        // fingers then go from 100 to 200 points apart, which halves 4 to 2.
        root->viewport->zoomFixed(4);
        screen.frame();
        finger(1, Phase::began, {500, 300}), finger(2, Phase::began, {600, 300});
        finger(2, Phase::moved, {700, 300});
        EXPECT_NEAR(root->viewport->scale(), 2, 1e-5) << thumb.x;
        finger(1, Phase::ended, {500, 300}), finger(2, Phase::ended, {700, 300});
        EXPECT_EQ(clicksOfThreeTaps(), 3) << "after a pinch, " << thumb.x;
        // With the thumb at 1000, 50 this is a pinch: the distance grows from about 559 to 673,
        // and the scale falls from 2 to about 1.66. With the thumb on the button it stays at 2.
        finger(1, Phase::began, {500, 300}), finger(1, Phase::moved, {500, 500});
        finger(1, Phase::ended, {500, 500});
        EXPECT_EQ(root->viewport->scale() > 1.99, thumb.x == 50) << "a button takes no part in a pinch";
        // Each finger moves by only 4 points, hardly more than a tap's slip, but they move apart,
        // from 100 to 108.
        finger(1, Phase::began, {400, 300}), finger(2, Phase::began, {500, 300});
        finger(1, Phase::moved, {396, 300}), finger(2, Phase::moved, {504, 300});
        finger(1, Phase::ended, {396, 300}), finger(2, Phase::ended, {504, 300});
        finger(9, Phase::ended, thumb);
        EXPECT_EQ(clicks, 3) << "two that part have not tapped, and one has only held the device";
    }

    finger(9, Phase::began, {1000, 50}), finger(1, Phase::began, {50, 50});
    // The button goes while the finger is down. The touch belongs to what it began on, so its end
    // must not become a click on the scene.
    button->setVisible(false);
    finger(1, Phase::ended, {50, 50});
    EXPECT_EQ(clicks, 3) << "it lay on the button, which another finger has closed";
    root->destroy();
}

// Pictures to look at: 5,000 sprites in six layers, as the scene begins, panned and zoomed by the player's
// hand, and from far away.
TEST(GpuVelumRender, showsACrowd) {
    Screen screen;
    const Art art(sourceFolder() + "/assets/canvas");
    Crowd crowd(art, drawnBy(screen.velum()));
    const SceneTouches touches(*crowd.root->userInteract, screen.velum());
    // Lets the crowd run on before the picture is taken. The pictures are only saved, not
    // compared; the width at the end is what can fail here.
    const auto save = [&](const char* name) {
        crowd.run(20);
        const std::filesystem::path folder = platform::setting("SCREENS", "screens");
        std::filesystem::create_directories(folder);
        platform::savePng(platform::theStage().screenshot(), folder / name);
    };
    save("scene-1-start.png");

    platform::theStage().injectWheel(6);
    platform::theStage().injectMouse(platform::Touch::Phase::began, {900, 500});
    for (double x = 900; x > 500; x -= 25)
        platform::theStage().injectMouse(platform::Touch::Phase::moved, {x, 500});
    platform::theStage().injectMouse(platform::Touch::Phase::ended, {500, 500});
    screen.frame();
    save("scene-2-near.png");

    crowd.root->viewport->zoomOutMax();
    save("scene-3-far.png");
    EXPECT_NEAR(crowd.root->viewport->rect().width, 5600, 1e-6);
}
