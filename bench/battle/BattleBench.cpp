// Three minutes of battle over a city as large as they get, without a screen: what it costs the server to
// look into a record.
#include <benchmark/benchmark.h>

#include "battle/Battle.h"

namespace {

Setting largestCity() {
    Setting setting;
    setting.build(BuildingTypeInfo::CITY_CENTER, -2, -2, 10);
    for (int x = -18; x <= 14; x += 4)
        for (int y = -18; y <= 14; y += 4)
            if (std::max(std::abs(x), std::abs(y)) > 5)
                setting.buildTower(1 + static_cast<int>(setting.city.basic.buildings.size()) % 6, x, y, 5);
    return setting;
}

RecordedBattle fight(const Setting& setting) {
    Battle battle(setting);
    battle.deploy(UnitType::SEEKER, {17, 17});
    battle.unit().armor = 0;  // or he would not live to see the end
    for (int second = 0; second < 180 && !battle.isOver(); ++second) {
        battle.deploy(UnitType::RANGER + second % 6, {16.0 - second % 33, 17});  // as the energy allows
        battle.play(1);
    }
    return battle.record();
}

void threeMinutesOfBattle(benchmark::State& state) {
    const Setting setting = largestCity();
    std::size_t frames = 0;
    for (auto _ : state) frames = fight(setting).steps().size();
    state.counters["frames"] = static_cast<double>(frames);
    state.counters["buildings"] = static_cast<double>(setting.city.basic.buildings.size());
}
BENCHMARK(threeMinutesOfBattle)->Unit(benchmark::kMillisecond);

}  // namespace
