#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "server/PlayerState.h"

struct sqlite3;

// The one place where accounts, cities and settings are kept: an SQLite file, for one server at a time. What
// is saved is on the disk when the call returns; whatever goes wrong is an Error.
class Accounts {
public:
    // Also brings a file of an earlier version up to date.
    explicit Accounts(const std::filesystem::path& file);
    ~Accounts();
    Accounts(const Accounts&) = delete;
    Accounts& operator=(const Accounts&) = delete;

    struct Login {
        std::int64_t id = 0;
        std::string token;  // only here in the clear; stored is what it hashes to
    };
    Login create();
    bool exists(std::int64_t id);
    bool isTokenRight(std::int64_t id, const std::string& token);

    // Nothing for an account that has not played yet.
    std::optional<PlayerState> loadPlayer(std::int64_t id);
    void savePlayers(std::span<const PlayerState* const> players);  // all or none

    std::string settings(std::int64_t id);
    void saveSettings(std::int64_t id, const std::string& settings);

    // What clients tell of errors, and players of their troubles. Only the newest thousand stay.
    void keepReport(const std::string& text);

    enum class Score { fame, experience };
    struct Ranked {
        std::int64_t id;
        std::string name;
        std::int64_t fame, experience;
        int level;
    };
    // Ranks begin with 1.
    std::vector<Ranked> ranking(Score by, int firstRank, int count);
    int rankOf(std::int64_t id, Score by);

private:
    class Query;
    void upgradeFile();
    void run(const std::string& statements);
    sqlite3* database_ = nullptr;
};
