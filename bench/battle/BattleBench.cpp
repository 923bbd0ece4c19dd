// What a battle costs: the server, which looks into a record of three minutes, and the player's machine,
// which draws it.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "battle/BattleOnScreen.h"
#include "battle/UnitCombatant.h"
#include "data/TypeIds.h"
#include "platform/Gl.h"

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
        // As the energy allows. They are sturdy, so that an army gathers.
        if (battle.deploy(UnitType::RANGER + second % 6, {16.0 - second % 33, 17}))
            battle.unit().armor = 0.05;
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

// Forty troops in the middle of a city, each with somebody to strike, and a spell now and then. The software
// renderer works in threads of its own, so the processor's time is that of the whole program.
void busiestMoment(benchmark::State& state) {
    const Eyes eyes(std::filesystem::temp_directory_path() / "varn-bench");
    BattleOnScreen battle(eyes, largestCity(), {0, 0}, static_cast<double>(state.range(0)) / 10);
    battle.send(UnitType::SEEKER, {{7, 7}});
    for (int i = 0; i < 40; ++i) battle.send(UnitType::RANGER + i % 6, {{i % 2 ? 4.5 : -5.5, 0.25 * i - 5}});
    const auto& army = BattleManager::of(*battle.root)->bec->attackingUnits;
    for (const auto& unit : army) unit->get<UnitCombatant>()->armor = 0;  // nobody falls
    battle.play(2);
    std::vector<double> frames;
    for (auto _ : state) {
        if (frames.size() % 100 == 0) battle.send(SpellTypeInfo::PYROBLAST, {{2, 6}});
        const auto start = std::chrono::steady_clock::now();
        battle.run();
        glFinish();  // an off-screen window waits for nothing
        frames.push_back(
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::sort(frames.begin(), frames.end());
    state.counters["slowest of 100, ms"] = frames[frames.size() * 99 / 100];
    state.counters["fighters"] = static_cast<double>(army.size());
}
// Canvas units of ten px: near, as usual, and all of the city.
BENCHMARK(busiestMoment)
    ->MeasureProcessCPUTime()
    ->ArgName("zoom")
    ->Arg(16)
    ->Arg(23)
    ->Arg(49)
    ->Iterations(300)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

}  // namespace
