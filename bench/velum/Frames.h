#pragma once

#include <benchmark/benchmark.h>

// Times frames. The first ones, in which the driver compiles its shaders, do not count.
template <class DrawFrame>
void measure(benchmark::State& state, DrawFrame drawFrame) {
    for (int i = 0; i < 5; ++i) drawFrame();
    for (auto _ : state) drawFrame();
    state.counters["frames"] =
        benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
