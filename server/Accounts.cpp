#include "server/Accounts.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <sqlite3.h>

#include <array>

#include "base/Error.h"

namespace {

std::string hex(const unsigned char* bytes, std::size_t count) {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (std::size_t i = 0; i < count; ++i) {
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
    }
    return text;
}

std::string newToken() {
    std::array<unsigned char, 24> bytes;
    if (RAND_bytes(bytes.data(), bytes.size()) != 1)
        throw Error("The system gives no random numbers for a new account.");
    return hex(bytes.data(), bytes.size());
}

// What turned the file of each version into the next. Steps that have been released stay as they are.
constexpr const char* versions[] = {
    R"(CREATE TABLE IF NOT EXISTS accounts (
           id INTEGER PRIMARY KEY AUTOINCREMENT,
           token TEXT NOT NULL,
           player TEXT,
           settings TEXT,
           fame INTEGER NOT NULL DEFAULT 0,
           name TEXT NOT NULL DEFAULT '');
       CREATE INDEX IF NOT EXISTS by_fame ON accounts (fame);
       CREATE TABLE IF NOT EXISTS reports (
           id INTEGER PRIMARY KEY, time TEXT DEFAULT CURRENT_TIMESTAMP, text TEXT NOT NULL);)",
    R"(ALTER TABLE accounts ADD COLUMN experience INTEGER NOT NULL DEFAULT 0;
       ALTER TABLE accounts ADD COLUMN level INTEGER NOT NULL DEFAULT 1;
       UPDATE accounts SET experience = json_extract(player, '$.experience'),
                           level = json_extract(player, '$.level') WHERE player IS NOT NULL;
       CREATE INDEX by_experience ON accounts (experience);)",
    // With these a rank is found without a look at the cities.
    R"(DROP INDEX by_fame;
       DROP INDEX by_experience;
       CREATE INDEX ranks_by_fame ON accounts (fame DESC, id) WHERE player IS NOT NULL;
       CREATE INDEX ranks_by_experience ON accounts (experience DESC, id) WHERE player IS NOT NULL;)",
};

std::string column(Accounts::Score score) {
    return score == Accounts::Score::fame ? "fame" : "experience";
}

// Whoever reads the file shall not be able to log in with it.
std::string hashed(const std::string& token) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned length = 0;
    EVP_Digest(token.data(), token.size(), digest.data(), &length, EVP_sha256(), nullptr);
    return hex(digest.data(), length);
}

}  // namespace

// One statement, from its text to its rows.
class Accounts::Query {
public:
    Query(sqlite3* database, const std::string& sql) : database_(database) {
        if (sqlite3_prepare_v2(database, sql.c_str(), -1, &statement_, nullptr) != SQLITE_OK) fail();
    }
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;
    ~Query() { sqlite3_finalize(statement_); }

    Query& with(std::int64_t value) {
        sqlite3_bind_int64(statement_, ++bound_, value);
        return *this;
    }
    Query& with(const std::string& value) {
        sqlite3_bind_text(statement_, ++bound_, value.data(), static_cast<int>(value.size()),
                          SQLITE_TRANSIENT);
        return *this;
    }
    bool next() {
        const int result = sqlite3_step(statement_);
        if (result != SQLITE_ROW && result != SQLITE_DONE) fail();
        return result == SQLITE_ROW;
    }
    std::int64_t number(int column) { return sqlite3_column_int64(statement_, column); }
    std::string text(int column) {
        const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
        return bytes ? std::string(bytes, static_cast<std::size_t>(sqlite3_column_bytes(statement_, column)))
                     : "";
    }

private:
    [[noreturn]] void fail() {
        throw Error(std::string("The accounts cannot be read or written: ") + sqlite3_errmsg(database_));
    }
    sqlite3* database_;
    sqlite3_stmt* statement_ = nullptr;
    int bound_ = 0;
};

Accounts::Accounts(const std::filesystem::path& file) {
    try {
        if (file != ":memory:" && file.has_parent_path())
            std::filesystem::create_directories(file.parent_path());
        if (sqlite3_open(file.c_str(), &database_) != SQLITE_OK) throw Error(sqlite3_errmsg(database_));
        // What one server keeps in its memory, another must not change behind its back.
        run("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;");
        upgradeFile();
    } catch (const std::exception& error) {
        const bool isTaken = database_ && sqlite3_errcode(database_) == SQLITE_BUSY;
        sqlite3_close(database_);
        throw Error("The accounts in " + file.string() + " cannot be used" +
                    (isTaken ? ": another server has them open." : std::string(". ") + error.what()));
    }
}

void Accounts::upgradeFile() {
    std::size_t version = 0;
    {
        Query query(database_, "PRAGMA user_version");
        if (query.next()) version = static_cast<std::size_t>(query.number(0));
    }
    if (version > std::size(versions)) throw Error("They belong to a newer version of this program.");
    for (; version < std::size(versions); ++version)
        run("BEGIN EXCLUSIVE;" + std::string(versions[version]) +
            "PRAGMA user_version = " + std::to_string(version + 1) + "; COMMIT;");
}
void Accounts::run(const std::string& statements) {
    if (sqlite3_exec(database_, statements.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
        throw Error(std::string("The accounts cannot be written: ") + sqlite3_errmsg(database_));
}

Accounts::~Accounts() {
    sqlite3_close(database_);
}

Accounts::Login Accounts::create() {
    Login login{0, newToken()};
    Query(database_, "INSERT INTO accounts (token) VALUES (?)").with(hashed(login.token)).next();
    login.id = sqlite3_last_insert_rowid(database_);
    return login;
}
bool Accounts::exists(std::int64_t id) {
    return Query(database_, "SELECT 1 FROM accounts WHERE id = ?").with(id).next();
}
bool Accounts::isTokenRight(std::int64_t id, const std::string& token) {
    return Query(database_, "SELECT 1 FROM accounts WHERE id = ? AND token = ?")
        .with(id)
        .with(hashed(token))
        .next();
}

std::optional<PlayerState> Accounts::loadPlayer(std::int64_t id) {
    Query query(database_, "SELECT player FROM accounts WHERE id = ? AND player IS NOT NULL");
    if (!query.with(id).next()) return {};
    return Json::parse(query.text(0)).get<PlayerState>();
}
void Accounts::savePlayers(std::span<const PlayerState* const> players) {
    run("BEGIN");
    try {
        for (const PlayerState* player : players)
            Query(
                database_,
                "UPDATE accounts SET player = ?, name = ?, fame = ?, experience = ?, level = ? WHERE id = ?")
                .with(Json(*player).dump(-1, ' ', false, Json::error_handler_t::replace))
                .with(player->name)
                .with(player->fame)
                .with(player->experience)
                .with(player->level)
                .with(player->id)
                .next();
        run("COMMIT");
    } catch (...) {
        sqlite3_exec(database_, "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

std::string Accounts::settings(std::int64_t id) {
    Query query(database_, "SELECT settings FROM accounts WHERE id = ?");
    return query.with(id).next() ? query.text(0) : "";
}
void Accounts::saveSettings(std::int64_t id, const std::string& settings) {
    Query(database_, "UPDATE accounts SET settings = ? WHERE id = ?").with(settings).with(id).next();
}

void Accounts::keepReport(const std::string& text) {
    Query(database_, "INSERT INTO reports (text) VALUES (?)").with(text).next();
    Query(database_, "DELETE FROM reports WHERE id <= ?")
        .with(sqlite3_last_insert_rowid(database_) - 1000)
        .next();
}

std::vector<Accounts::Ranked> Accounts::ranking(Score by, int firstRank, int count) {
    std::vector<Ranked> players;
    Query query(database_,
                "SELECT id, name, fame, experience, level FROM accounts WHERE player IS NOT NULL"
                " ORDER BY " +
                    column(by) + " DESC, id LIMIT ? OFFSET ?");
    query.with(count).with(firstRank - 1);
    while (query.next())
        players.push_back({query.number(0), query.text(1), query.number(2), query.number(3),
                           static_cast<int>(query.number(4))});
    return players;
}
int Accounts::rankOf(std::int64_t id, Score by) {
    const std::string score = column(by);
    // Two counts, each a walk along the index. A single one with OR would look at every account.
    const std::string better = "(SELECT COUNT(*) FROM accounts WHERE player IS NOT NULL AND " + score;
    Query query(database_, "SELECT 1 + " + better + " > own) + " + better +
                               " = own AND id < ?1) FROM (SELECT " + score +
                               " AS own FROM accounts WHERE id = ?1)");
    return query.with(id).next() ? static_cast<int>(query.number(0)) : 0;
}
