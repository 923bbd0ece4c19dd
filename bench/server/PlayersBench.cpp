// How many players one server bears: the time until a building that was moved is confirmed, which is when it
// is on the disk.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <thread>

#include "SourceFolder.h"
#include "server/Caller.h"
#include "server/Server.h"
#include "wire/BuildingMessages.h"

using namespace wire;

namespace {

class Town {
public:
    Town() {
        if (!mkdtemp(folder.data())) throw Error("there is no folder");
        server = std::make_unique<Server>(Server::Options{.content = sourceFolder() + "/content",
                                                          .accounts = folder + "/accounts.db",
                                                          .webPort = 0,
                                                          .gamePort = 0,
                                                          .chatPort = 0});
        work = std::thread([this] { server->run(); });
    }
    ~Town() {
        server->stop();
        work.join();
        server.reset();
        std::filesystem::remove_all(folder);
    }
    std::unique_ptr<Citizen> newCitizen() {
        return std::make_unique<Citizen>(logIn(server->webPort(), turn), turn);
    }

    std::string folder = (std::filesystem::temp_directory_path() / "varn-bench-XXXXXX").string();
    std::unique_ptr<Server> server;
    std::thread work;
    const Wait turn = [] { std::this_thread::yield(); };
};

void move(Citizen& citizen, int column) {
    citizen.say(
        MoveBuildingMessage{.instanceId = 2, .targetPosition = ParcelPosition{12 + column % 3, 12, {}}});
}
void awaitAnswer(Citizen& citizen) {
    citizen.hear<MoveBuildingResponseMessage>();
}

void playersMovingAtOnce(benchmark::State& state) {
    Town town;
    std::vector<std::unique_ptr<Citizen>> players;
    for (int i = 0; i < state.range(0); ++i) players.push_back(town.newCitizen());
    int column = 0;
    for (auto _ : state) {
        ++column;
        for (const auto& player : players) move(*player, column);
        for (const auto& player : players) awaitAnswer(*player);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(playersMovingAtOnce)->Arg(1)->Arg(100)->Arg(300)->UseRealTime()->Unit(benchmark::kMillisecond);

// 200 lines that say nothing, one player who never stops, and a stranger with nonsense for each request.
void onePlayerAmongTroublemakers(benchmark::State& state) {
    Town town;
    const auto player = town.newCitizen(), restless = town.newCitizen();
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

}  // namespace
