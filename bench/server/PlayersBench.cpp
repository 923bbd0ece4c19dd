// How many players one server bears: the time until a building that was moved is confirmed, which is when it
// is on the disk.
#include <benchmark/benchmark.h>

#include "Town.h"
#include "wire/BattleMessages.h"
#include "wire/BuildingMessages.h"
#include "wire/ForeignCity.h"

using namespace wire;

namespace {

void move(Citizen& citizen, int column) {
    citizen.say(
        MoveBuildingMessage{.instanceId = 2, .targetPosition = ParcelPosition{12 + column % 3, 12, {}}});
}
void awaitAnswer(Citizen& citizen) {
    citizen.hear<MoveBuildingResponseMessage>();
}

void playersMovingAtOnce(benchmark::State& state) {
    Town town(static_cast<int>(state.range(0)));
    std::vector<std::unique_ptr<Citizen>> movers;
    for (std::size_t i = 0; i < town.logins.size(); ++i) movers.push_back(town.citizen(i));
    int column = 0;
    for (auto _ : state) {
        ++column;
        for (const auto& player : movers) move(*player, column);
        for (const auto& player : movers) awaitAnswer(*player);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(playersMovingAtOnce)->Arg(1)->Arg(100)->Arg(300)->UseRealTime()->Unit(benchmark::kMillisecond);

// 200 lines that say nothing, one player who never stops, and a stranger with nonsense for each request.
void onePlayerAmongTroublemakers(benchmark::State& state) {
    Town town(2);
    const auto player = town.citizen(0), restless = town.citizen(1);
    std::vector<std::unique_ptr<Line>> silent;
    for (int i = 0; i < 200; ++i)
        silent.push_back(std::make_unique<Line>(town.server->gamePort(), town.turn));
    int column = 0;
    for (auto _ : state) {
        for (int i = 0; i < 100; ++i) move(*restless, i);
        Line stranger(town.server->gamePort(), town.turn);
        stranger.say(Bytes(65536, 0x55));
        move(*player, ++column);
        awaitAnswer(*player);
    }
}
BENCHMARK(onePlayerAmongTroublemakers)->UseRealTime()->Unit(benchmark::kMillisecond);

// 19 who look for a target again as soon as they have seen one.
void onePlayerAmongAttackers(benchmark::State& state) {
    Town town(100'000);
    const auto player = town.citizen(0);
    std::vector<std::jthread> attackers;
    for (std::size_t i = 1; i < 20; ++i)
        attackers.emplace_back([attacker = town.citizen(i)](const std::stop_token& end) {
            while (!end.stop_requested()) {
                attacker->say(NextTargetMessage{.topOffResources = false});
                attacker->hear<NextTargetResponseMessage>();
            }
        });
    int column = 0;
    for (auto _ : state) {
        move(*player, ++column);
        awaitAnswer(*player);
    }
}
BENCHMARK(onePlayerAmongAttackers)->Iterations(500)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
