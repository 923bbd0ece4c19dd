// Moving pictures of one atlas, drawn by velum and by SFML. Both show their frames in a window, so run it
// under Xvfb where there is no display. Without any only velum draws.
#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdlib>
#include <thread>

#include "base/Clock.h"
#include "platform/Gl.h"
#include "platform/NativeStage.h"
#include "velum/Image.h"
#include "velum/Velum.h"

#include "Frames.h"

#ifdef VARN_HAS_SFML
#include <SFML/Graphics.hpp>
#endif

namespace {

constexpr int width = 1136, height = 640, size = 64, inRow = 16;

// 256 round pictures with soft edges.
platform::Picture atlas(bool premultiplied) {
    platform::Picture picture(size * inRow, size * inRow, platform::Picture::Order::bgra);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const double distance = std::hypot(x % size - size / 2.0 + 0.5, y % size - size / 2.0 + 0.5);
            const double alpha = std::clamp(size / 2.0 - distance, 0.0, 1.0),
                         factor = premultiplied ? alpha : 1;
            const double channels[] = {x / size * 16 * factor, y / size * 16 * factor, 200 * factor,
                                       255 * alpha};
            for (int c = 0; c < 4; ++c) picture.at(x, y)[c] = static_cast<std::uint8_t>(channels[c]);
        }
    return picture;
}

Rect part(int i) {
    return {1.0 * size * (i % inRow), 1.0 * size * (i / inRow % inRow), size, size};
}

Point placeOf(int i, int frame) {
    return {std::fmod(i * 37.3 + frame * (1.1 + i % 5), width - size),
            std::fmod(i * 91.7 + frame * (0.7 + i % 3), height - size)};
}

void velumPictures(benchmark::State& state) {
    DrivenClock clock;
    useClock(&clock);
    platform::theStage().open({.width = width, .height = height, .offscreen = !std::getenv("DISPLAY")});
    {
        velum::Velum velum;
        auto texture = velum::Texture::fromPicture(atlas(true));
        std::vector<std::shared_ptr<velum::Image>> images;
        for (int i = 0; i < state.range(0); ++i)
            images.push_back(velum.stage().add<velum::Image>(velum::Texture::region(texture, part(i))));
        int frame = 0;
        const auto drawFrame = [&] {
            ++frame;
            for (int i = 0; i < state.range(0); ++i) {
                const Point place = placeOf(i, frame);
                images[static_cast<std::size_t>(i)]->setPosition(place.x, place.y);
            }
            glClear(GL_COLOR_BUFFER_BIT);
            velum.step();
            platform::theStage().present();
            if (!std::getenv("DISPLAY")) glFinish();  // an off-screen swap waits for nothing
        };
        measure(state, drawFrame);
    }
    platform::theStage().close();
    useClock(nullptr);
}

#ifdef VARN_HAS_SFML
void sfmlPictures(benchmark::State& state) {
    if (!std::getenv("DISPLAY")) {
        state.SkipWithError("no display");
        return;
    }
    // A thread of its own, because it leaves its context behind.
    std::thread([&] {
        sf::RenderWindow window(sf::VideoMode(width, height), "SFML");
        platform::Picture picture = atlas(false);
        for (std::size_t i = 0; i < picture.pixels.size(); i += 4)
            std::swap(picture.pixels[i], picture.pixels[i + 2]);
        sf::Image image;
        image.create(size * inRow, size * inRow, picture.pixels.data());
        sf::Texture texture;
        texture.loadFromImage(image);
        std::vector<sf::Sprite> sprites;
        for (int i = 0; i < state.range(0); ++i) {
            const Rect r = part(i);
            sprites.emplace_back(texture,
                                 sf::IntRect(static_cast<int>(r.x), static_cast<int>(r.y), size, size));
        }
        int frame = 0;
        const auto drawFrame = [&] {
            ++frame;
            window.clear();
            for (int i = 0; i < state.range(0); ++i) {
                const Point place = placeOf(i, frame);
                sf::Sprite& sprite = sprites[static_cast<std::size_t>(i)];
                sprite.setPosition(static_cast<float>(place.x), static_cast<float>(place.y));
                window.draw(sprite);
            }
            window.display();
        };
        measure(state, drawFrame);
    }).join();
}
BENCHMARK(sfmlPictures)
    ->Arg(1000)
    ->Arg(5000)
    ->Arg(12000)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();
#endif
BENCHMARK(velumPictures)
    ->Arg(1000)
    ->Arg(5000)
    ->Arg(12000)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}  // namespace
