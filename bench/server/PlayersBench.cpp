// How many players one server bears: the time until a building that was moved is confirmed, which is when it is on
// the disk, while all players move theirs at the same moment. One player makes an upgrade a minute at most, so
// requests a second are about a sixtieth of the players.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "server/Caller.h"
#include "server/Server.h"

using namespace wire;
using enum MessageTypes;

namespace {

void playersMovingAtOnce(benchmark::State& state) {
    std::string folder = (std::filesystem::temp_directory_path() / "varn-bench-XXXXXX").string();
    if (!mkdtemp(folder.data())) return state.SkipWithError("there is no folder");
    {
        Server server({.content = VARN_SOURCE_DIR "/content",
                       .accounts = folder + "/accounts.db",
                       .webPort = 0,
                       .gamePort = 0,
                       .chatPort = 0});
        const Wait turn = [&] { server.poll(); };
        std::vector<std::unique_ptr<Citizen>> players;
        for (int i = 0; i < state.range(0); ++i)
            players.push_back(std::make_unique<Citizen>(logIn(server.webPort(), turn), turn));

        int column = 0;
        for (auto _ : state) {
            column = (column + 1) % 3;
            for (const auto& player : players)
                player->say(TYPE_MOVE_BUILDING_MSG,
                            MoveBuildingMessage{.instanceId = 2, .targetPosition = ParcelPosition{12 + column, 12, {}}});
            for (const auto& player : players) player->hear<MoveBuildingResponseMessage>(TYPE_MOVE_BUILDING_RESPONSE_MSG);
        }
        state.SetItemsProcessed(state.iterations() * state.range(0));
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(playersMovingAtOnce)->Arg(1)->Arg(100)->Arg(300)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
