#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <thread>

#include "base/Clock.h"
#include "platform/Gl.h"
#include "platform/NativeStage.h"
#include "velum/Velum.h"

#ifdef VARN_HAS_SFML
#include <SFML/Graphics.hpp>
#endif

// Frames of velum and of SFML, each in a window of its own, so run it under Xvfb where there is no display.
// Without any only velum draws. On a busy machine compare the best of several runs:
//
//     velum_bench --benchmark_repetitions=9 --benchmark_enable_random_interleaving=true

inline constexpr int width = 1136, height = 640;

inline void asFrames(benchmark::internal::Benchmark* benchmark) {
    benchmark->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();
    benchmark->ComputeStatistics(
        "best", [](const auto& times) { return *std::min_element(times.begin(), times.end()); });
}

// `draw` gets the number of the frame. The first frames, in which the driver compiles its shaders, do not
// count.
template <class Draw>
void measure(benchmark::State& state, Draw draw) {
    int frame = 0;
    while (frame < 5) draw(++frame);
    for (auto _ : state) draw(++frame);
}

// `prepare` fills the stage and returns what moves it for each frame.
template <class Prepare>
void measureVelum(benchmark::State& state, Prepare prepare) {
    const bool isSeen = std::getenv("DISPLAY");
    DrivenClock clock;
    useClock(&clock);
    platform::theStage().open({.width = width, .height = height, .offscreen = !isSeen});
    {
        velum::Velum velum;
        auto move = prepare(velum);
        measure(state, [&](int frame) {
            move(frame);
            glClear(GL_COLOR_BUFFER_BIT);
            velum.step();
            platform::theStage().present();
            if (!isSeen) glFinish();  // an off-screen swap waits for nothing
        });
    }
    platform::theStage().close();
    useClock(nullptr);
}

#ifdef VARN_HAS_SFML
// `prepare` returns what draws a frame into the window.
template <class Prepare>
void measureSfml(benchmark::State& state, Prepare prepare) {
    if (!std::getenv("DISPLAY")) {
        state.SkipWithError("no display");
        return;
    }
    // A thread of its own, because it leaves its context behind.
    std::thread([&] {
        sf::RenderWindow window(sf::VideoMode(width, height), "SFML");
        auto draw = prepare(window);
        measure(state, [&](int frame) {
            window.clear();
            draw(frame);
            window.display();
        });
    }).join();
}
#endif
