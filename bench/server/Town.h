/*
 * Gives benchmarks a store full of grown-up cities and a running server on top of it. Town settles
 * the people in a temporary folder first, then starts the server on a thread of its own. The
 * logins that settle returns are kept in order, and citizen uses one of them by its index to make
 * a client for the ports the server really has.
 */
#pragma once

#include <unistd.h>

#include <filesystem>
#include <thread>

#include "SourceFolder.h"
#include "base/Clock.h"
#include "server/Accounts.h"
#include "server/Caller.h"
#include "server/Content.h"
#include "server/Player.h"
#include "server/Server.h"

// Old enough to be attacked, and to attack others.
inline void grownUp(PlayerState& my) {
    my.name = "Player " + std::to_string(my.id);
    my.registered -= 10 * 24 * 3'600'000.0;
    my.gold = 1e9;
    my.attacks = 20;
    // Scattered but the same in each run: id 1 gets 1919, id 2 gets 838.
    my.fame = my.id * 7919 % 3000;
    my.experience = my.id * 104'729 % 50'000;
    my.buildings[0].level = 1 + static_cast<int>(my.id % 8);
}

// So many people get a city.
inline std::vector<Accounts::Login> settle(int people, const Content& content, Accounts& accounts) {
    std::vector<Accounts::Login> logins;
    accounts.database().inOneStep([&] {
        for (int i = 0; i < people; ++i) {
            logins.push_back(accounts.create());
            PlayerState player = Player::newcomer(content.rules(), logins.back().id, theClock().wallTime());
            grownUp(player);
            accounts.savePlayers(std::array{const_cast<const PlayerState*>(&player)});
        }
    });
    return logins;
}

// A server at work, on which they live.
class Town {
public:
    explicit Town(int people) {
        // Writes the chosen name over the X's in folder, so the path is right only from here on.
        if (!mkdtemp(folder.data())) throw Error("there is no folder");
        const std::filesystem::path content = sourceFolder() + "/content", store = folder + "/accounts.db";
        {
            // Closed again before the server opens the same store.
            Accounts accounts(store);
            logins = settle(people, Content(content), accounts);
        }
        sync();  // else the disk is busy with that while we measure
        server = std::make_unique<Server>(Server::Options{
            .content = content, .accounts = store, .webPort = 0, .gamePort = 0, .chatPort = 0});
        work = std::thread([this] { server->run(); });
    }
    ~Town() {
        // The order matters: run has to return before the thread can be joined, and the server
        // must be gone before its files are.
        server->stop();
        work.join();
        server.reset();
        std::filesystem::remove_all(folder);
    }
    std::unique_ptr<Citizen> citizen(std::size_t number) {
        const Accounts::Login& login = logins.at(number);
        return std::make_unique<Citizen>(
            Account{login.id, login.token, server->gamePort(), server->chatPort()}, turn);
    }

    std::string folder = (std::filesystem::temp_directory_path() / "varn-bench-XXXXXX").string();
    std::vector<Accounts::Login> logins;
    std::unique_ptr<Server> server;
    std::thread work;
    const Wait turn = [] { std::this_thread::yield(); };
};
