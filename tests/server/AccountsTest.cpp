#include "server/Accounts.h"

#include <gmock/gmock.h>
#include <sqlite3.h>

#include <fstream>

#include "base/Error.h"
#include "server/Folder.h"

namespace {

void execute(const std::filesystem::path& file, const char* sql) {
    sqlite3* database = nullptr;
    sqlite3_open(file.c_str(), &database);
    char* error = nullptr;
    EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, &error), SQLITE_OK) << error;
    sqlite3_close(database);
}

std::string whyNot(const std::filesystem::path& file) {
    try {
        Accounts accounts(file);
    } catch (const Error& error) {
        return error.what();
    }
    return "";
}

}  // namespace

TEST(Accounts, takeOverAFileOfTheFirstVersion) {
    const Folder folder;
    const auto file = folder.path / "accounts.db";
    execute(file, R"(
        CREATE TABLE accounts (id INTEGER PRIMARY KEY AUTOINCREMENT, token TEXT NOT NULL, player TEXT,
                               settings TEXT, fame INTEGER NOT NULL DEFAULT 0, name TEXT NOT NULL DEFAULT '');
        CREATE TABLE reports (id INTEGER PRIMARY KEY, time TEXT DEFAULT CURRENT_TIMESTAMP, text TEXT NOT NULL);
        INSERT INTO accounts (token, player, fame, name) VALUES
            ('2bb80d537b1da3e38bd30361aa855686bde0eacd7162fef6a25fe97bf527a25b',
             '{"id":1,"name":"Anna","experience":70,"level":3}', 5, 'Anna'),
            ('b', '{"id":2,"name":"Bert","experience":90,"level":4}', 2, 'Bert'),
            ('c', NULL, 0, '');)");
    Accounts accounts(file);
    EXPECT_EQ(accounts.loadPlayer(1)->level, 3);
    EXPECT_EQ(accounts.ownerOf({1, "secret"}), 1) << "her device still has the key to the city";
    const auto best = accounts.ranking().from(1, 10, Ranking::Score::experience);
    ASSERT_EQ(best.size(), 2u);
    EXPECT_EQ(best[0].name, "Bert");
    EXPECT_EQ(best[0].level, 4);
    EXPECT_EQ(accounts.ranking().rankOf(1, Ranking::Score::experience), 2);
    EXPECT_EQ(accounts.ranking().rankOf(1, Ranking::Score::fame), 1);
}

TEST(Accounts, sayWhyTheyCannotBeUsed) {
    using testing::HasSubstr;
    const Folder folder;
    const Accounts open(folder.path / "open.db");
    EXPECT_THAT(whyNot(folder.path / "open.db"), HasSubstr("another server"));

    execute(folder.path / "future.db", "PRAGMA user_version = 4711");
    EXPECT_THAT(whyNot(folder.path / "future.db"), HasSubstr("newer version"));

    std::ofstream(folder.path / "letter") << std::string(4096, 'x');
    EXPECT_THAT(whyNot(folder.path / "letter"), HasSubstr("letter"));
    EXPECT_THAT(whyNot(folder.path / "letter" / "accounts.db"), HasSubstr("letter"));
}
