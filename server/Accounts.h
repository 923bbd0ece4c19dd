#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

// The one place where accounts, cities and settings are kept: an SQLite file. What save() has taken is on the
// disk when it returns.
class Accounts {
public:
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

    std::optional<std::string> loadPlayer(std::int64_t id);
    void savePlayer(std::int64_t id, const std::string& state, std::int64_t fame, const std::string& name);

    std::string settings(std::int64_t id);
    void saveSettings(std::int64_t id, const std::string& settings);

    // What clients tell of errors, and players of their troubles. Only the newest thousand stay.
    void keepReport(const std::string& text);

    struct Ranked {
        std::int64_t id;
        std::string name;
        std::int64_t fame;
    };
    // Ranks begin with 1.
    std::vector<Ranked> ranking(int firstRank, int count);
    int rankOf(std::int64_t id);

private:
    class Query;
    sqlite3* database_ = nullptr;
};
