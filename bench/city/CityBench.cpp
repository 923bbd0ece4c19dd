// A city of 300 buildings: what a pass of the scene costs, and how many frames a second are drawn. The
// drawing wants a display; run it under Xvfb where there is none.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "SourceFolder.h"
#include "city/City.h"
#include "moraki/render/Crowd.h"
#include "moraki/render/ShownAtOnce.h"
#include "platform/NativeStage.h"
#include "velum/Velum.h"

namespace {

constexpr int buildings = 300;

// The town, and then small things wherever there is room.
void crowd(City& city) {
    city.buildTown();
    const int kinds[] = {BuildingTypeInfo::RESOURCE_PRODUCER, BuildingTypeInfo::STUN_TRAP,
                         BuildingTypeInfo::TOWER, BuildingTypeInfo::STUN_TRAP};
    city.show();
    for (int x = -18, i = 0; x <= 18; ++x)
        for (int y = -18; y <= 18 && city.state.basic.buildings.size() < buildings; ++y, ++i) {
            const int kind = kinds[i % 4], size = city.domain.getBuilding(kind)->baseSize;
            bool isFree = !FieldManager::checkOutOfCity(x, y, size);
            for (int k = 0; k < size * size; ++k)
                isFree = isFree && !city.root->fieldManager()->field(x + k / size, y + k % size)->building;
            if (isFree) city.core.addBuilding(city.record(kind, x, y));
        }
    city.play(2);
}

void countFrames(benchmark::State& state, const City& city) {
    state.counters["frames"] =
        benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
    state.counters["buildings"] = static_cast<double>(city.state.basic.buildings.size());
}

void cityPass(benchmark::State& state) {
    City city;
    crowd(city);
    for (auto _ : state) city.run();
    countFrames(state, city);
}
BENCHMARK(cityPass)->Unit(benchmark::kMicrosecond);

void cityDrawing(benchmark::State& state) {
    platform::theStage().open({.offscreen = !std::getenv("DISPLAY")});
    {
        const Art art(sourceFolder() + "/assets/canvas");
        velum::Velum velum;
        City city({.atlasReference = [&](const std::string& name) { return art.find(name); },
                   .makeRender = [&] { return std::make_shared<ShownAtOnce>(velum); }});
        crowd(city);
        city.root->viewport->zoomFixed(static_cast<double>(state.range(0)) / 10);
        city.run(10);
        glFinish();  // all that was drawn until now
        for (auto _ : state) {
            city.run();
            if (!std::getenv("DISPLAY")) glFinish();  // an off-screen swap waits for nothing
        }
        countFrames(state, city);
    }
    platform::theStage().close();
}
// Canvas units of ten px: near, as usual, and all of the city. The software renderer works in threads of its
// own, so the processor's time is that of the whole program.
BENCHMARK(cityDrawing)
    ->MeasureProcessCPUTime()
    ->ArgName("zoom")
    ->Arg(10)
    ->Arg(23)
    ->Arg(49)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

}  // namespace
