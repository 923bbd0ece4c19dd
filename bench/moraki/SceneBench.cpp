// A scene of 5,000 sprites: what a pass of the scheduler costs, and what drawing costs beside SFML, which
// shows the very same quads and need not find out where they are. Both show their frames in a window, so run
// it under Xvfb where there is no display; without any only the scene draws.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <thread>

#include "SourceFolder.h"
#include "moraki/BaseRender.h"
#include "moraki/render/Crowd.h"
#include "moraki/render/ShownAtOnce.h"
#include "platform/NativeStage.h"
#include "velum/Velum.h"

#ifdef VARN_HAS_SFML
#include <SFML/Graphics.hpp>
#endif

namespace {

constexpr int width = 1136, height = 640, filmed = 30;

// Holds the stage open for as long as it lives. The benchmarks declare it before Art, Velum and
// Crowd, so it is destroyed after them and they never outlive the window.
struct Window {
    Window() {
        platform::theStage().open({.width = width, .height = height, .offscreen = !std::getenv("DISPLAY")});
    }
    ~Window() { platform::theStage().close(); }
};

void countFrames(benchmark::State& state) {
    // A rate is the count divided by the measured time: 300 passes in 2 s are shown as 150 a
    // second. That time is real time where UseRealTime is set, and processor time for scenePass.
    state.counters["frames"] =
        benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}

void scenePass(benchmark::State& state) {
    Window window;
    const Art art(sourceFolder() + "/assets/canvas");
    Crowd crowd(art, {});
    crowd.run(10);
    for (auto _ : state) {
        // With the argument 1 the view shifts by one unit before each pass, so the pass has to
        // deal with a changed camera; with 0 the camera rests.
        if (state.range(0)) crowd.root->viewport->moveTo(crowd.root->viewport->rect().x + 1, 0);
        crowd.run();
    }
    countFrames(state);
}
BENCHMARK(scenePass)->ArgName("camera moves")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// Canvas units of ten px.
void zoom(Crowd& crowd, const benchmark::State& state) {
    // Arguments are whole numbers, so the zoom is given in tenths: 23 becomes 2.3. The passes
    // after it let the scene settle before anything is timed or filmed.
    crowd.root->viewport->zoomFixed(static_cast<double>(state.range(0)) / 10);
    crowd.run(10);
}

void sceneDrawing(benchmark::State& state) {
    Window window;
    const Art art(sourceFolder() + "/assets/canvas");
    velum::Velum velum;
    // The render refers to velum, which therefore has to be declared before the crowd and so
    // outlives it.
    Crowd crowd(art, {.makeRender = [&] { return std::make_shared<ShownAtOnce>(velum); }});
    zoom(crowd, state);
    crowd.run(150);  // atlases for the distance are made little by little
    for (auto _ : state) {
        crowd.run();
        if (!std::getenv("DISPLAY")) glFinish();  // an off-screen swap waits for nothing
    }
    countFrames(state);
}

#ifdef VARN_HAS_SFML
// One quad in SFML's terms: which atlas, the part of it in texels, and the place and scale in px.
// A negative width of the part means that the picture is mirrored.
struct Drawn {
    std::size_t atlas;
    sf::IntRect part;
    sf::Vector2f place, scale;
};
using Film = std::vector<std::vector<Drawn>>;

// What is seen in each of some frames, in the order of drawing.
Film film(const Art& art, const benchmark::State& state) {
    Crowd crowd(art, {});
    zoom(crowd, state);
    Film frames;
    for (int i = 0; i < filmed; ++i) {
        crowd.run();
        auto& frame = frames.emplace_back();
        // Quads are in canvas units and SFML draws in px: at a viewport scale of 2, x = 300
        // becomes 150.
        const double scale = 1 / crowd.root->viewport->scale();
        for (const Layer* layer : crowd.root->layers)
            for (const GameSprite* sprite : layer->renderChildren()) {
                // Quads are stored by slot and not in the order of drawing, so each sprite is
                // asked for its own. Corner 1 is taken as the upper left, corner 2 as the one
                // opposite.
                const QuadVertex* quad = crowd.root->render->quads.at(sprite->view->slot());
                // The id doubles as the index into art.atlases(). sfmlDrawing copies the pictures
                // in that same order, so it also finds the right texture there.
                const auto atlas = static_cast<std::size_t>(sprite->view->atlas()->id);
                const platform::Picture& picture = art.atlases()[atlas].second;
                // Rounded, not cut: a product that comes out as 99.99999 has to give texel 100,
                // not 99.
                const auto texel = [](float part, int size) {
                    return static_cast<int>(std::lround(part * static_cast<float>(size)));
                };
                const int left = texel(quad[1].u, picture.width), top = texel(quad[1].v, picture.height);
                const sf::IntRect part(left, top, texel(quad[2].u, picture.width) - left,
                                       texel(quad[2].v, picture.height) - top);
                const auto px = static_cast<float>(scale);
                // Only the scale takes the width without its sign, since SFML mirrors by the
                // negative width of the part itself. With u from 0.5 to 0.25 in an atlas 1024
                // wide, left is 512 and the width -256; drawn 128 px wide, that is a scale of 0.5.
                frame.push_back({atlas,
                                 part,
                                 {quad[1].x * px, quad[1].y * px},
                                 {(quad[2].x - quad[1].x) * px / static_cast<float>(std::abs(part.width)),
                                  (quad[2].y - quad[1].y) * px / static_cast<float>(part.height)}});
            }
    }
    return frames;
}

void sfmlDrawing(benchmark::State& state) {
    if (!std::getenv("DISPLAY")) {
        state.SkipWithError("no display");
        return;
    }
    Film frames;
    std::vector<platform::Picture> pictures;
    {
        // The film is made and the stage closed again before SFML opens its window. The pictures
        // are copied because the art ends with this block.
        Window window;
        const Art art(sourceFolder() + "/assets/canvas");
        frames = film(art, state);
        for (const auto& [atlas, picture] : art.atlases()) pictures.push_back(picture);
    }
    // A thread of its own, because it leaves its context behind.
    std::thread([&] {
        // The timed loop runs in this thread too. It is joined at once, so the references to
        // frames, pictures and state stay valid.
        sf::RenderWindow window(sf::VideoMode(width, height), "SFML");
        std::vector<sf::Texture> textures(pictures.size());
        for (std::size_t i = 0; i < pictures.size(); ++i) {
            platform::Picture& picture = pictures[i];
            // Swaps the first and third byte of each pixel, as sf::Image expects red first: 10 20
            // 30 40 becomes 30 20 10 40. This changes the local copies, once for each call.
            for (std::size_t at = 0; at < picture.pixels.size(); at += 4)
                std::swap(picture.pixels[at], picture.pixels[at + 2]);
            sf::Image image;
            image.create(static_cast<unsigned>(picture.width), static_cast<unsigned>(picture.height),
                         picture.pixels.data());
            textures[i].loadFromImage(image);
            textures[i].setSmooth(true);
        }
        // The colours already contain their alpha. SFML's usual blending would multiply by it once
        // more: half-transparent white, stored as 128 in all four bytes, would add 64 instead of
        // 128.
        const sf::BlendMode premultiplied(sf::BlendMode::One, sf::BlendMode::OneMinusSrcAlpha);
        // Made once and reused for each frame. They are indexed without a check, so a filmed frame
        // must not hold more than Crowd::count quads.
        std::vector<sf::Sprite> sprites(Crowd::count);
        std::size_t number = 0;
        for (auto _ : state) {
            window.clear();
            std::size_t next = 0;
            // The film runs in a loop: after frame 29, pass 30 shows frame 0 again.
            for (const Drawn& drawn : frames[number++ % frames.size()]) {
                sf::Sprite& sprite = sprites[next++];
                sprite.setTexture(textures[drawn.atlas]);
                // Has to follow setTexture, which sets the part to the whole texture on a sprite
                // that has had none yet.
                sprite.setTextureRect(drawn.part);
                sprite.setPosition(drawn.place);
                sprite.setScale(drawn.scale);
                window.draw(sprite, premultiplied);
            }
            window.display();
        }
    }).join();
    countFrames(state);
}
// The same zooms and clocks as sceneDrawing, so that the rows can be compared. The processor's
// time is that of the whole process, and includes what other threads do for the drawing.
BENCHMARK(sfmlDrawing)
    ->ArgName("zoom")
    ->Arg(10)
    ->Arg(23)
    ->Arg(49)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();
#endif
BENCHMARK(sceneDrawing)
    ->ArgName("zoom")
    ->Arg(10)
    ->Arg(23)
    ->Arg(49)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}  // namespace
