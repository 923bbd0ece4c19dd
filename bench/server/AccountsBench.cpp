// What one player costs among a hundred thousand, on the thread that answers everybody. The disk is left out.
#include <benchmark/benchmark.h>

#include "Town.h"
#include "server/Folder.h"
#include "server/Visit.h"
#include "wire/BattleMessages.h"
#include "wire/BuildingMessages.h"
#include "wire/RankingMessages.h"

using namespace wire;

namespace {

constexpr int people = 100'000;

void beginning(benchmark::State& state) {
    const Folder folder;
    const auto file = folder.path / "accounts.db";
    {
        // The scope ends these accounts before the loop opens the same file again.
        Accounts accounts(file);
        settle(people, content(), accounts);
    }
    for (auto _ : state) Accounts accounts(file);
}
BENCHMARK(beginning)->Unit(benchmark::kMillisecond);

struct Crowd : World {
    // The visitor is a member and so is made before this body settles the others.
    Crowd() { settle(people, content(), accounts); }
    Visitor visitor{*this, grownUp};
};

void oneOfMany(benchmark::State& state, void (*act)(Visitor&)) {
    // Static, because the library may call this function several times for one benchmark, and
    // settling the crowd again would take long. The benchmarks below share it, with whatever state
    // the visitor is left in.
    static Crowd crowd;
    for (auto _ : state) {
        act(crowd.visitor);
        crowd.clock.advance(1000);
        // Else the answers would pile up from pass to pass.
        crowd.visitor.client.heard.clear();
    }
}
BENCHMARK_CAPTURE(oneOfMany, logsIn, [](Visitor& player) {
    player.leave();
    player.arrive();
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(oneOfMany, harvests, [](Visitor& player) {
    player.say(HarvestResourcesMessage{.instanceId = 2});
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(oneOfMany, seesTheRanking, [](Visitor& player) {
    player.say(GetScoreboardMessage{});
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(oneOfMany, looksForATarget, [](Visitor& player) {
    player.goHome();
    player.say(NextTargetMessage{.topOffResources = false});
})->Unit(benchmark::kMicrosecond);

}  // namespace
