#include "server/Database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <string_view>
#include <thread>
#include <utility>

#include "base/Log.h"
#include "server/Copies.h"
#include "server/Repair.h"

namespace fs = std::filesystem;

namespace {

bool meansDamage(int result) {
    return result == SQLITE_CORRUPT || result == SQLITE_NOTADB;
}

bool isDamaged(sqlite3* file) {
    sqlite3_stmt* check = nullptr;
    int result = sqlite3_prepare_v2(file, "PRAGMA integrity_check(1)", -1, &check, nullptr);
    if (result == SQLITE_OK) result = sqlite3_step(check);
    const bool hasVerdict = result == SQLITE_ROW;
    const bool isWhole =
        hasVerdict && std::string_view("ok") == reinterpret_cast<const char*>(sqlite3_column_text(check, 0));
    sqlite3_finalize(check);
    return hasVerdict ? !isWhole || !brokenCities(file).empty() : meansDamage(result);
}

// Not if something of an older one is left: a copy, or the changes that were not yet in it.
bool isNew(const fs::path& file) {
    return !fs::exists(file) && !fs::exists(file.string() + "-wal") && Copies::of(file).empty();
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
    // Battles. A city of an earlier version can be attacked once its owner has been here again.
    R"(ALTER TABLE accounts ADD COLUMN headquarters INTEGER NOT NULL DEFAULT 0;
       ALTER TABLE accounts ADD COLUMN protected_until INTEGER NOT NULL DEFAULT 0;
       CREATE INDEX targets ON accounts (headquarters, protected_until);
       CREATE TABLE battles (
           id INTEGER PRIMARY KEY, is_judged INTEGER NOT NULL, report BLOB NOT NULL, detail BLOB NOT NULL);
       CREATE INDEX battles_to_judge ON battles (is_judged) WHERE is_judged = 0;
       CREATE TABLE battle_reports (
           id INTEGER PRIMARY KEY, battle INTEGER NOT NULL, owner INTEGER NOT NULL, report BLOB NOT NULL);
       CREATE INDEX battle_reports_by_owner ON battle_reports (owner, id);
       CREATE INDEX battle_reports_by_battle ON battle_reports (battle);
       CREATE TRIGGER forget_battles AFTER DELETE ON battle_reports
           WHEN NOT EXISTS (SELECT 1 FROM battle_reports WHERE battle = OLD.battle)
           BEGIN DELETE FROM battles WHERE id = OLD.battle; END;)",
    // Phones. A city can have several devices, each with a key of its own, and is found by sign-ins. An
    // account that was merged into another keeps its city, but nobody sees it any more.
    R"(CREATE TABLE keys (token TEXT, account INTEGER, PRIMARY KEY (token, account)) WITHOUT ROWID;
       CREATE INDEX keys_by_account ON keys (account);
       INSERT INTO keys SELECT token, id FROM accounts;
       ALTER TABLE accounts DROP COLUMN token;
       ALTER TABLE accounts ADD COLUMN merged_into INTEGER;
       CREATE INDEX merged_accounts ON accounts (merged_into) WHERE merged_into IS NOT NULL;
       DROP INDEX ranks_by_fame;
       DROP INDEX ranks_by_experience;
       CREATE INDEX ranks_by_fame ON accounts (fame DESC, id)
           WHERE player IS NOT NULL AND merged_into IS NULL;
       CREATE INDEX ranks_by_experience ON accounts (experience DESC, id)
           WHERE player IS NOT NULL AND merged_into IS NULL;
       CREATE TABLE sign_ins (
           platform TEXT, identity TEXT, account INTEGER NOT NULL, PRIMARY KEY (platform, identity));
       CREATE INDEX sign_ins_by_account ON sign_ins (account, platform);
       CREATE TABLE purchases (
           id INTEGER PRIMARY KEY, request TEXT NOT NULL UNIQUE, account INTEGER NOT NULL,
           product TEXT NOT NULL, status INTEGER NOT NULL, store_order TEXT UNIQUE);
       CREATE INDEX purchases_by_account ON purchases (account, status);)",
    // The ranking lies in memory.
    R"(DROP INDEX ranks_by_fame;
       DROP INDEX ranks_by_experience;)",
    // With this, targets are found without a look at the cities.
    R"(DROP INDEX targets;
       CREATE INDEX targets ON accounts (headquarters, protected_until) WHERE merged_into IS NULL;)",
    "ALTER TABLE accounts ADD COLUMN country TEXT NOT NULL DEFAULT '';",
    // The targets lie in memory, too.
    "DROP INDEX targets;",
    // Won while the ranking stands still: the fame that the next season begins with.
    "ALTER TABLE accounts ADD COLUMN next_fame INTEGER;",
};

}  // namespace

Database::Database(const std::filesystem::path& file) {
    try {
        const bool isInMemory = file == ":memory:";
        if (!isInMemory && isNew(file)) {
            // Whole at once: an empty one would look like a loss.
            const fs::path first = file.string() + ".new";
            if (file.has_parent_path()) fs::create_directories(file.parent_path());
            Database(":memory:").copyTo(first, {});
            fs::rename(first, file);
        }
        const bool isLost = !isInMemory && (!fs::exists(file) || fs::file_size(file) == 0);
        if (!isLost) open(file);
        if (isLost || isDamaged(file_)) {
            sqlite3_close(std::exchange(file_, nullptr));
            log(LoggerContexts::GAME, repair(file));
            open(file);
        }
        upgradeFile();
    } catch (const std::exception& error) {
        const bool isTaken = file_ && sqlite3_errcode(file_) == SQLITE_BUSY;
        sqlite3_close(file_);
        throw StorageError(
            "The accounts in " + file.string() + " cannot be used" +
            (isTaken ? ": another server has them open. If it belongs to your game, close that first."
                     : std::string(". ") + error.what()));
    }
}

void Database::open(const fs::path& file) {
    if (sqlite3_open(file.c_str(), &file_) != SQLITE_OK) throw Error(sqlite3_errmsg(file_));
    // What one server keeps in its memory, another must not change behind its back.
    for (const char* setting :
         {"PRAGMA locking_mode = EXCLUSIVE", "PRAGMA journal_mode = WAL", "PRAGMA synchronous = FULL"}) {
        const int result = sqlite3_exec(file_, setting, nullptr, nullptr, nullptr);
        if (result != SQLITE_OK && !meansDamage(result)) fail();
    }
}

Database::~Database() {
    sqlite3_close(file_);
}

void Database::upgradeFile() {
    std::size_t version = 0;
    {
        Query query(*this, "PRAGMA user_version");
        if (query.next()) version = static_cast<std::size_t>(query.number(0));
    }
    if (version > std::size(versions)) throw Error("They belong to a newer version of this program.");
    for (; version < std::size(versions); ++version)
        run("BEGIN EXCLUSIVE;" + std::string(versions[version]) +
            "PRAGMA user_version = " + std::to_string(version + 1) + "; COMMIT;");
    // A file that can only be read would disappoint every player, one request after the other.
    run("PRAGMA user_version = " + std::to_string(version));
}

void Database::run(const std::string& statements) {
    if (sqlite3_exec(file_, statements.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) fail();
}

void Database::inOneStep(const std::function<void()>& act) {
    if (isInStep_) return act();
    run("BEGIN");
    isInStep_ = true;
    try {
        act();
        run("COMMIT");
    } catch (...) {
        isInStep_ = false;
        whenKept_.clear();
        sqlite3_exec(file_, "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
    isInStep_ = false;
    for (const auto& then : std::exchange(whenKept_, {})) then();
}

void Database::whenKept(std::function<void()> then) {
    if (!isInStep_) return then();
    whenKept_.push_back(std::move(then));
}

std::int64_t Database::lastId() const {
    return sqlite3_last_insert_rowid(file_);
}

bool Database::copyTo(const fs::path& copy, const std::stop_token& end) {
    constexpr int pagesAtOnce = 64;  // in which the others have to wait
    constexpr auto pause = std::chrono::milliseconds(5);
    fs::remove(copy);  // perhaps one that was given up
    sqlite3* target = nullptr;
    int result = sqlite3_open(copy.c_str(), &target);
    sqlite3_exec(target, "PRAGMA synchronous = OFF; PRAGMA journal_mode = OFF", nullptr, nullptr, nullptr);
    sqlite3_backup* work = result == SQLITE_OK ? sqlite3_backup_init(target, "main", file_, "main") : nullptr;
    // It goes to the disk from here, where nobody waits for it, and bit by bit: the players need the disk,
    // too.
    const int written = ::open(copy.c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0600);
    while (work && !end.stop_requested()) {
        result = sqlite3_backup_step(work, pagesAtOnce);
        fsync(written);
        if (result != SQLITE_OK && result != SQLITE_BUSY && result != SQLITE_LOCKED) break;
        std::this_thread::sleep_for(pause);
    }
    sqlite3_backup_finish(work);
    const bool isDone = result == SQLITE_DONE;
    const bool isWhole = isDone && !isDamaged(target);
    const std::string trouble = sqlite3_errmsg(target);
    sqlite3_close(target);
    fsync(written);
    close(written);
    if (end.stop_requested() && !isDone) return false;
    if (!isDone) throw StorageError(trouble);
    if (!isWhole) throw StorageError("They are damaged. The next start of the server will mend them.");
    return true;
}

void Database::fail() const {
    throw StorageError(std::string("The accounts cannot be read or written: ") + sqlite3_errmsg(file_));
}

Database::Query::Query(Database& database, const std::string& sql) : database_(database) {
    if (sqlite3_prepare_v2(database.file_, sql.c_str(), -1, &statement_, nullptr) != SQLITE_OK)
        database.fail();
}
Database::Query::~Query() {
    sqlite3_finalize(statement_);
}
Database::Query& Database::Query::with(std::int64_t value) {
    sqlite3_bind_int64(statement_, ++bound_, value);
    return *this;
}
Database::Query& Database::Query::with(const std::string& value) {
    sqlite3_bind_text(statement_, ++bound_, value.data(), static_cast<int>(value.size()), SQLITE_TRANSIENT);
    return *this;
}
Database::Query& Database::Query::with(const Bytes& value) {
    sqlite3_bind_blob64(statement_, ++bound_, value.data(), value.size(), SQLITE_TRANSIENT);
    return *this;
}
bool Database::Query::next() {
    const int result = sqlite3_step(statement_);
    if (result != SQLITE_ROW && result != SQLITE_DONE) database_.fail();
    return result == SQLITE_ROW;
}
std::int64_t Database::Query::number(int column) {
    return sqlite3_column_int64(statement_, column);
}
std::string Database::Query::text(int column) {
    const Bytes found = bytes(column);
    return {found.begin(), found.end()};
}
Bytes Database::Query::bytes(int column) {
    const auto* first = static_cast<const std::uint8_t*>(sqlite3_column_blob(statement_, column));
    return first ? Bytes(first, first + sqlite3_column_bytes(statement_, column)) : Bytes{};
}
