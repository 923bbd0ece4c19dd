/*
 * Opens the leaderboard in a running game and checks the rows, the filters and the season's
 * countdown by the texts on the screen. One fixture fills an accounts database before its server
 * starts, so the ranking comes from there; later rankings are dispatched on the event bus, without
 * any server. The countdown test uses the plain home city and sets the remaining time directly in
 * the user's state.
 */
#include "game/progress/LeaderboardWindow.h"

#include <sqlite3.h>

#include "base/i18n.h"
#include "journey/HomeCity.h"
#include "server/Folder.h"
#include "state/UserInfo.h"

namespace {

// A server with ten thousand players, all of them more famous than the newcomer.
class BusyServer : private Folder, public HomeCity {
protected:
    // Folder is the first base and so is built before HomeCity, whose arguments already need its
    // path; it is also destroyed after HomeCity. The country AT, expected in the player's row,
    // comes from the de_AT set here.
    BusyServer()
        : HomeCity({.accounts = withPlayers(path / "accounts.db"),
                    .prepare = [] { setenv("LANG", "de_AT.UTF-8", 1); }}) {}

private:
    // Static, as it runs before the HomeCity part exists. The recursive query counts n from 1 to
    // 10000 and gives each player a fame of 10 * n, so Player 1 has 10 and Player 10000 leads with
    // 100000.
    static std::filesystem::path withPlayers(const std::filesystem::path& file) {
        sqlite3* database = nullptr;
        sqlite3_open(file.c_str(), &database);
        // As the first version of the server left it.
        const char* sql = R"(
            CREATE TABLE accounts (id INTEGER PRIMARY KEY AUTOINCREMENT, token TEXT NOT NULL, player TEXT,
                                   settings TEXT, fame INTEGER NOT NULL DEFAULT 0,
                                   name TEXT NOT NULL DEFAULT '');
            CREATE TABLE reports (id INTEGER PRIMARY KEY, time TEXT DEFAULT CURRENT_TIMESTAMP,
                                  text TEXT NOT NULL);
            WITH RECURSIVE count(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM count WHERE n < 10000)
            INSERT INTO accounts (token, player, fame, name)
                SELECT 'x', '{"id":' || n || ',"name":"Player ' || n || '","experience":0,"fame":' || (10 * n) || ',"level":12}',
                       10 * n, 'Player ' || n FROM count;)";
        char* error = nullptr;
        // The message is streamed only on failure; after a success error is still null.
        EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, &error), SQLITE_OK) << error;
        sqlite3_close(database);
        return file;
    }
};

}  // namespace

TEST_F(BusyServer, showsThePlayerAmongMany) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    showWindow<LeaderboardWindowParams>(get<EventBus>());
    pilot->waitFor([&] { return pilot->sees("Player 10000") && pilot->sees("100000"); }, 1);
    pilot->play(0.5);
    pilot->save("leaderboard-best");
    MPList& list = *pilot->find("Player 10000").nearest<MPList>();
    list.scrollToItem(list.dataProvider()->count() - 1);
    pilot->play(0.2);
    EXPECT_TRUE(pilot->sees("10041"));
    EXPECT_TRUE(pilot->sees("A newcomer")) << "who has no name yet gets one from the server";
    EXPECT_TRUE(pilot->sees("AT")) << "the machine's language is spoken there";
    pilot->save("leaderboard-own");

    pilot->tap("Friends");
    pilot->waitFor([&] { return pilot->sees("Not available here."); });
    pilot->tap("Everyone");
    pilot->play(0.2);
    EXPECT_TRUE(pilot->sees("Player 10000"));
    get<EventBus>().dispatch(LeaderboardEvent::UPDATED, {.filterType = LeaderboardPanel::Filter{7}});
    EXPECT_TRUE(pilot->sees("Player 10000")) << "nobody knows such a ranking";

    // Of another server, which counts from 0 and knows where some of them live.
    wire::RankingPage page;
    // The second entry has no country code, so the list must also cope with a row without one.
    page.rankingInfos = {{.entityName = "Somebody", .countryCode = "TR", .level = 31},
                         {.entityName = "Stateless", .level = 32}};
    get<EventBus>().dispatch(LeaderboardEvent::UPDATED, {.generalRankingPage = page});
    pilot->play(0.2);
    pilot->save("leaderboard-countries");
    EXPECT_TRUE(pilot->sees("Somebody"));
    EXPECT_TRUE(pilot->sees("TR"));
}

TEST_F(HomeCity, countsTheSeasonDown) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    showWindow<LeaderboardWindowParams>(get<EventBus>());
    SeasonDurationHolder& season = get<UserInfo>().seasonRemainingDurationHolder;
    // The holder is replaced while the window is open and no event is sent, so the window has to
    // notice by itself. The time is in milliseconds: 2000 leaves the season still running after
    // the 1.1 played.
    season = SeasonDurationHolder(2000, true);
    pilot->play(1.1);
    EXPECT_TRUE(pilot->sees("This season"));
    // 3.1 days are three days and 2.4 hours, shown as 3d 2h with the minutes dropped; the spare
    // 0.4 hours keep the short play from changing the text.
    season = SeasonDurationHolder(3.1 * 86'400'000, false);
    pilot->play(1.1);
    EXPECT_TRUE(pilot->sees("Last season"));
    EXPECT_TRUE(pilot->sees("3d 2h"));
    pilot->tap("seasonInfo");
    pilot->play(0.5);
    pilot->save("leaderboard-season");
    EXPECT_TRUE(pilot->sees(i18n("ui.window.leaderboard.panel.infotext")));
}
