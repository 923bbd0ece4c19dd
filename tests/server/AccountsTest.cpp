#include "server/Accounts.h"

#include <gmock/gmock.h>
#include <sqlite3.h>

#include <fstream>

#include "base/Clock.h"
#include "base/Error.h"
#include "data/BuildingTypeInfo.h"
#include "server/Folder.h"
#include "server/Season.h"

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

// In place of any member.
struct Anything {
    template <class T>
    operator T() const;
};
template <class Struct, class... Members>
constexpr std::size_t memberCount() {
    if constexpr (requires { Struct{Members()..., Anything()}; })
        return memberCount<Struct, Members..., Anything>();
    else
        return sizeof...(Members);
}
template <class Struct>
void expectToStoreAllOf() {
    EXPECT_EQ(Json(Struct()).size(), memberCount<Struct>()) << Json(Struct());
}

}  // namespace

// What a list at the end of PlayerState.h leaves out would be lost without a word.
TEST(Accounts, storeEveryMemberOfAPlayer) {
    expectToStoreAllOf<CityBuilding>();
    expectToStoreAllOf<CityJob>();
    expectToStoreAllOf<SlotContent>();
    expectToStoreAllOf<AchievementProgress>();
    expectToStoreAllOf<PlayerState>();
}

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

TEST(Accounts, offerEachUnguardedCityAsOften) {
    constexpr double day = 24 * 3'600'000.0, now = 100 * day;
    const struct Case {
        const char* what;
        int headquarters;
        double asOf, protection;
        bool isOffered;
    } cases[] = {
        {"left long ago", 3, 1 * day, 0, true},
        {"left just now", 3, now, 0, true},
        {"with a guard that has gone", 4, now - 2 * day, day, true},
        {"the greatest", 5, now - day, 0, true},
        {"guarded", 4, now - day, 2 * day, false},
        {"too small", 2, now - day, 0, false},
        {"too great", 6, now - day, 0, false},
        {"merged into another", 3, now - day, 0, false},
    };
    const Folder folder;
    {
        Accounts accounts(folder.path / "accounts.db");
        for (const Case& c : cases) {
            PlayerState player;
            player.id = accounts.create().id;
            player.registered = -10 * day;
            player.asOf = c.asOf;
            player.protection = c.protection;
            player.buildings = {{.typeId = BuildingTypeInfo::CITY_CENTER, .level = c.headquarters}};
            accounts.savePlayers(std::array{const_cast<const PlayerState*>(&player)});
        }
        accounts.merge(1, std::size(cases));
    }
    const Accounts accounts(folder.path / "accounts.db");
    std::mt19937 random;
    std::map<std::int64_t, int> seen, first;
    for (int i = 0; i < 4'000; ++i) {
        const std::vector<std::int64_t> targets = accounts.ranking().targets(3, 5, now, 2, random);
        ASSERT_EQ(targets.size(), 2u);
        ++first[targets[0]];
        for (const std::int64_t id : targets) ++seen[id];
    }
    for (std::int64_t id = 1; const Case& c : cases) {
        EXPECT_NEAR(first[id], c.isOffered ? 1'000 : 0, 150) << c.what;
        EXPECT_NEAR(seen[id++], c.isOffered ? 2'000 : 0, 150) << c.what;
    }
    EXPECT_EQ(accounts.ranking().targets(3, 5, now, 20, random).size(), 4u);
}

// Whatever the server does meanwhile.
TEST(Accounts, rankByTheFameOfTheSeasonsEndForADay) {
    DrivenClock clock(1, 100 * Season::length - Season::pause - 1000);
    useClock(&clock);
    const Folder folder;
    std::int64_t id = 0;
    const struct Case {
        const char* when;
        double hoursLater;
        std::int64_t won, ranked;
    } cases[] = {
        {"in the last second of the season", 0, 10, 10},
        {"in the pause", 1, 30, 10},
        {"later that day", 22, 40, 10},
        {"in the next season", 2, 0, 40},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.when);
        clock.advance(std::llround(c.hoursLater * 3'600'000));
        const auto fame = [&](const Accounts& accounts) {
            return accounts.ranking().from(1, 1, Ranking::Score::fame).at(0).fame;
        };
        if (c.won > 0) {
            Accounts accounts(folder.path / "accounts.db");
            if (id == 0) id = accounts.create().id;
            PlayerState player;
            player.id = id;
            player.fame = c.won;
            accounts.savePlayers(std::array{const_cast<const PlayerState*>(&player)});
            EXPECT_EQ(fame(accounts), c.ranked);
        }
        EXPECT_EQ(fame(Accounts(folder.path / "accounts.db")), c.ranked) << "after a restart";
    }
    useClock(nullptr);
}

// Who misses the answer writes again.
TEST(Accounts, keepEachLetterOnce) {
    Accounts accounts(":memory:");
    accounts.keepReport("Hello");
    accounts.database().run(
        "INSERT INTO battle_reports (id, battle, owner, report) VALUES (1700000000000, 1, 1, '')");
    for (const char* letter : {"Hello again", "Hello again", "Hello"}) accounts.keepReport(letter);
    Database::Query kept(accounts.database(), "SELECT COUNT(*), COUNT(DISTINCT text) FROM reports");
    ASSERT_TRUE(kept.next());
    EXPECT_EQ(kept.number(0), 2);
    EXPECT_EQ(kept.number(1), 2);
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
