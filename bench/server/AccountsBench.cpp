// What one player costs among a hundred thousand, on the thread that answers everybody. The disk is left out.
#include <benchmark/benchmark.h>

#include "server/Folder.h"
#include "server/Visit.h"
#include "wire/BattleMessages.h"
#include "wire/BuildingMessages.h"
#include "wire/RankingMessages.h"

using namespace wire;

namespace {

void grownUp(PlayerState& my) {
    my.name = "Player " + std::to_string(my.id);
    my.registered -= 10 * 24 * 3'600'000.0;
    my.gold = 1e9;
    my.attacks = 20;
    my.fame = my.id * 7919 % 3000;
    my.experience = my.id * 104'729 % 50'000;
    my.buildings[0].level = 1 + static_cast<int>(my.id % 8);
}

void fill(Accounts& accounts) {
    accounts.database().inOneStep([&] {
        for (int i = 0; i < 100'000; ++i) {
            PlayerState player =
                Player::newcomer(content().rules(), accounts.create().id, theClock().wallTime());
            grownUp(player);
            accounts.savePlayers(std::array{const_cast<const PlayerState*>(&player)});
        }
    });
}

void beginning(benchmark::State& state) {
    const Folder folder;
    const auto file = folder.path / "accounts.db";
    {
        Accounts accounts(file);
        fill(accounts);
    }
    for (auto _ : state) Accounts accounts(file);
}
BENCHMARK(beginning)->Unit(benchmark::kMillisecond);

struct Crowd : World {
    Crowd() { fill(accounts); }
    Visitor visitor{*this, grownUp};
};

void oneOfMany(benchmark::State& state, void (*act)(Visitor&)) {
    static Crowd crowd;
    for (auto _ : state) {
        act(crowd.visitor);
        crowd.clock.advance(1000);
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
