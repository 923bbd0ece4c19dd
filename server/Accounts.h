#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "server/Database.h"
#include "server/Names.h"
#include "server/PlayerState.h"
#include "server/Ranking.h"

// What nobody can guess, and nobody else has: a token, for example.
std::string randomName();

// Accounts, cities and settings, as they are kept. What is saved is on the disk when the call returns;
// whatever goes wrong is a StorageError.
class Accounts {
public:
    explicit Accounts(const std::filesystem::path& file);

    struct Login {
        std::int64_t id = 0;
        std::string token;  // only here in the clear; stored is what it hashes to
    };
    Login create();
    bool exists(std::int64_t id);
    // Whose city this login opens: that of the account, or of the one that it was merged into.
    std::optional<std::int64_t> ownerOf(const Login& login);
    Login loginFor(std::int64_t id);  // for one more device

    // Whoever knew the one finds the other from now on, with all sign-ins and purchases. The city that is not
    // kept stays as it is, but out of sight.
    void merge(std::int64_t kept, std::int64_t other);

    // Nothing for an account that has not played yet. One that is damaged is a StorageError, and stays as it
    // is for whoever mends it.
    std::optional<PlayerState> loadPlayer(std::int64_t id);
    void savePlayers(std::span<const PlayerState* const> players);  // all or none

    // Where the player lives, as two letters; nothing if they don't tell. The ranking shows it with the next
    // that is saved of the city.
    void movedTo(std::int64_t id, const std::string& country);

    std::string settings(std::int64_t id);
    void saveSettings(std::int64_t id, const std::string& settings);

    // What clients tell of errors, and players of their troubles. Only the newest thousand stay.
    void keepReport(const std::string& text);
    // Throws a StorageError if the disk does not take this player's city again.
    void tryToKeep(std::int64_t id);

    // Who has a city, as it was saved last; with the fame of the season's end while that is to be seen.
    const Ranking& ranking() const { return ranking_; }
    // Others who take part without an account, with ids below 0.
    void rankAlso(const std::vector<Ranking::Ranked>& others);
    // False if somebody else looks like that. The one from before is free once the new one has been saved.
    bool takeName(std::int64_t id, const std::string& name);

    // What was won in the pause before counts from now on.
    void beginSeason();

    // For what else is kept in the same file.
    Database& database() { return database_; }

private:
    void remember(const std::vector<Ranking::Ranked>& players);

    Database database_;
    Ranking ranking_;
    Names names_;
    std::set<std::int64_t> renamed_;  // since they were saved
};
