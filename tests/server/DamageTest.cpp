/*
 * Spoils the database file of the accounts, or the room it may take, and checks what the server
 * still finds and what it tells the players. Most tests fill a store, close it, harm the file from
 * outside and open Accounts again, for it is the opening that mends from a copy or refuses with a
 * StorageError. Two others spoil the row of one city while the world runs, to see that nobody but
 * its owner is turned away. A store must be closed before its file is harmed, or the harm would
 * mix with what is still being written.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <fstream>

#include "data/TypeIds.h"
#include "server/Copies.h"
#include "server/Folder.h"
#include "server/Visit.h"
#include "server/WebService.h"
#include "wire/Envelope.h"

// What cannot be read or written is told to players and operator, and harms nobody else.

using namespace wire;
namespace fs = std::filesystem;

namespace {

// An id of 0 sends neither id nor token, so that the service has to create an account. Both
// services live for this one request, and what lasts is in the accounts.
GenericMessage logIn(Accounts& accounts, const Accounts::Login& login) {
    GameService game(content(), accounts, {}, {});
    WebService web(content(), accounts, game, {}, "");
    AuthenticationMessage wish;
    if (login.id != 0) wish.gameId = login.id, wish.gameToken = login.token;  // else a newcomer
    return decode<GenericMessage>(web.answer({inEnvelope(wish)})->whole());
}

// No file may grow.
class FullDisk {
public:
    FullDisk() {
        // A write beyond the limit raises this signal, which ends the process by default. Once it
        // is ignored, the write fails with an error instead, as on a full disk.
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before_);
        // Only the soft limit falls to 0. The hard one stays, since without privileges nobody
        // could raise it again, and the destructor has to. The limit holds for the whole process,
        // not just for the store.
        const rlimit none{0, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

private:
    rlimit before_{};
};

// A new store gives the ids from 1 on, so the tests reach the cities by counting from 1 to this
// number.
constexpr int cities = 20;

// A store with so many cities, and perhaps a copy of it.
Accounts::Login fill(const fs::path& store, bool hasCopy) {
    Accounts accounts(store);
    Accounts::Login first;
    for (int i = 1; i <= cities; ++i) {
        const Accounts::Login login = accounts.create();
        if (i == 1) first = login;
        const PlayerState player = Player::newcomer(content().rules(), login.id, 0);
        accounts.savePlayers(std::array{&player});
    }
    // The copy is made while the store is open, and holds the cities as newcomers. What a test
    // saves later is not in it.
    if (hasCopy) Copies::make(accounts.database(), store);
    return first;
}
// As the version of the server before left it, which knew one column less.
void makeOlder(const fs::path& copy) {
    Database file(copy);
    std::int64_t version = 0;
    // The query ends with this statement, so that it is no longer open when the table is changed
    // below.
    if (Database::Query query(file, "PRAGMA user_version"); query.next()) version = query.number(0);
    file.run("ALTER TABLE accounts DROP COLUMN next_fame; PRAGMA user_version = " +
             std::to_string(version - 1));
}
// A city that cannot be read throws, and one without a row gives nothing. Neither counts, so the
// result lies between 0 and 20. Any other exception ends the test.
int wholeCities(Accounts& accounts) {
    int whole = 0;
    for (int id = 1; id <= cities; ++id) try {
            whole += accounts.loadPlayer(id).has_value();
        } catch (const StorageError&) {
        }
    return whole;
}

}  // namespace

TEST(Damage, ofAnyPageIsMended) {
    // Has to be the page size of the database, 4096 bytes by default in SQLite. With another one a
    // blow would hit parts of two pages.
    constexpr std::uintmax_t page = 4096;
    for (const bool hasCopy : {false, true}) {
        const Folder folder;
        const fs::path whole = folder.path / "whole.db", store = folder.path / "accounts.db";
        const Accounts::Login first = fill(whole, hasCopy);
        if (hasCopy) {
            makeOlder(Copies::of(whole).front());
            // A copy belongs to the store whose name it bears. The harmed store is accounts.db, so
            // the copy of whole.db needs a new name to be found.
            fs::rename(Copies::of(whole).front(), folder.path / "accounts-copy-1.db");
        }
        const std::uintmax_t pages = fs::file_size(whole) / page;
        for (std::uintmax_t damaged = 0; damaged < pages; ++damaged) {
            SCOPED_TRACE("page " + std::to_string(damaged) + (hasCopy ? " with a copy" : ""));
            // Each round harms one page of a file that is otherwise whole. The store of the round
            // before is written over.
            fs::copy_file(whole, store, fs::copy_options::overwrite_existing);
            std::fstream file(store, std::ios::in | std::ios::out | std::ios::binary);
            // Page 3, for example, begins at byte 12288. The file is open for reading as well, so
            // it is not emptied, and the other pages stay.
            file.seekp(static_cast<std::streamoff>(damaged * page));
            file << std::string(page, '\xA5');
            file.close();
            constexpr std::uintmax_t mostImportant =
                1;  // they say what the file is, and where the cities lie
            if (damaged <= mostImportant && !hasCopy) {
                EXPECT_THROW(Accounts{store}, StorageError);
                continue;
            }
            Accounts accounts(store);
            // With a copy all 20 have to come back. Without one, a page may take up to 8 cities
            // with it, so at least 12 remain.
            EXPECT_GE(wholeCities(accounts), hasCopy ? cities : cities - 8);
            EXPECT_TRUE(accounts.exists(first.id)) << "nobody is told that they do not exist";
            // A new id must be above 20, even if the page that was lost held the highest ones.
            // Otherwise a newcomer would get the id of somebody else.
            EXPECT_GT(accounts.create().id, cities);
        }
    }
}

TEST(Damage, ofACityConcernsOnlyItsOwner) {
    World world;
    Visitor anna(world, [](auto&) {}), bert(world, [](auto&) {});
    // She leaves before her row is spoiled, so that her city has to be read from it when she comes
    // back.
    anna.leave();
    // The text breaks off after the colon, so it is no JSON, though the row and the database
    // around it are sound.
    world.accounts.database().run("UPDATE accounts SET player = '{\"gold\":' WHERE id = " +
                                  std::to_string(anna.id));
    EXPECT_TRUE(*logIn(world.accounts, anna.login).underMaintenance);
    EXPECT_FALSE(*logIn(world.accounts, bert.login).underMaintenance);

    anna.say(ServerAuthMessage{.id = anna.id, .gameToken = anna.login.token});
    anna.say(UserStatusMessage{.id = anna.id});
    EXPECT_TRUE(anna.client.isClosed) << "nobody shall wait for a city that does not come";
    bert.goHome();
    EXPECT_FALSE(bert.client.isClosed);
}

TEST(Damage, ofACityIsNoTroubleOfItsAttackers) {
    const auto grownUp = [](PlayerState& my) {
        my.registered -= 10 * 24 * 3'600'000.0;
        my.gold = 10'000;
        my.attacks = 20;
    };
    World world;
    Visitor anna(world, grownUp), bert(world, grownUp);
    anna.leave();
    // Gives true at the first answer with a city, and false only after 100 answers without one.
    const auto lookForAnna = [&] {
        for (int look = 0; look < 100; ++look) {
            bert.say(NextTargetMessage{.topOffResources = true});
            if (bert.hear<NextTargetResponseMessage>().foreignCitySnapshot) return true;
        }
        return false;
    };
    ASSERT_TRUE(lookForAnna());
    bert.say(StartBattleMessage{.battleConfigVersion = ownVersion()});
    BattleFragment hero;
    hero.deploys.push_back(encode(DeploymentMessage{.deployType = UnitType::SEEKER, .frameNum = 1}));
    bert.say(AddBattleFragmentMessage{.fragment = hero});
    world.isBusy = true;
    bert.leave();

    world.accounts.database().run("UPDATE accounts SET player = '{\"gold\":' WHERE id = " +
                                  std::to_string(anna.id));
    world.isBusy = false;
    world.begin();
    EXPECT_NO_THROW(world.game->takeUpWhatIsLeft()) << "else it would end the server at each start";
    world.game->confirm();
    // He began with 20 attacks. The one that was still open counts, although the city it was aimed
    // at cannot be read.
    EXPECT_EQ(bert.state().attacks, 21);

    world.clock.advance(24 * 3'600'000);
    bert.arrive();
    EXPECT_FALSE(lookForAnna());
    EXPECT_FALSE(bert.client.isClosed);
}

TEST(Damage, isSeenBeforeAnybodyComes) {
    const Folder folder;
    const auto file = folder.path / "accounts.db";
    const Accounts::Login login = Accounts(file).create();
    {
        const FullDisk disk;
        EXPECT_THROW(Accounts{file}, StorageError);
    }
    // This has to be opened before the disk is full, as the check above shows that opening throws
    // afterwards.
    Accounts accounts(file);
    const FullDisk disk;
    EXPECT_TRUE(*logIn(accounts, {}).underMaintenance) << "no place for a newcomer";
    EXPECT_FALSE(*logIn(accounts, login).underMaintenance);
}

TEST(Damage, isNeverANewWorld) {
    const struct {
        const char* what;
        void (*harm)(const fs::path& store, const fs::path& copy, const fs::path& olderCopy);
        // Whether a copy is left to mend from. If not, opening must fail rather than begin with an
        // empty store.
        bool hasRest;
    } cases[] = {
        {"empty", [](auto& store, auto&, auto&) { fs::resize_file(store, 0); }, true},
        {"missing", [](auto& store, auto&, auto&) { fs::remove(store); }, true},
        {"missing, and the newest copy was cut off",
         [](auto& store, auto& copy, auto& olderCopy) {
             // The older copy is taken from the newest while that is still whole. So the search
             // has to go past a broken copy to a good one.
             fs::copy_file(copy, olderCopy);
             fs::resize_file(copy, fs::file_size(copy) / 2);
             fs::remove(store);
         },
         true},
        {"cut off within the list of its tables",
         [](auto& store, auto&, auto&) { fs::resize_file(store, 3500); }, true},
        {"empty without a copy",
         [](auto& store, auto& copy, auto&) {
             fs::resize_file(store, 0);
             fs::remove(copy);
         },
         false},
    };
    for (const auto& c : cases) {
        const Folder folder;
        const fs::path store = folder.path / "accounts.db";
        fill(store, true);
        c.harm(store, folder.path / "accounts-copy-1.db", folder.path / "accounts-copy-2.db");
        // The second start shows that the first has left a mended store on the disk, or, after a
        // refusal, no empty one that would pass for a new world.
        for (const char* start : {"the first start", "the second one"}) {
            SCOPED_TRACE(std::string(c.what) + ", " + start);
            if (!c.hasRest) {
                EXPECT_THROW(Accounts{store}, StorageError);
                continue;
            }
            Accounts accounts(store);
            EXPECT_EQ(wholeCities(accounts), cities);
        }
    }
}

// While a server runs, its newest changes stand in a file of their own.
TEST(Damage, ofAStoreSparesItsLog) {
    const Folder folder;
    Accounts killed(folder.path / "killed.db");
    const PlayerState player = Player::newcomer(content().rules(), killed.create().id, 0);
    killed.savePlayers(std::array{&player});
    // The store is still open here. SQLite takes the log into the database and removes it when the
    // last connection closes. Only the log gets the new name, so the player can come from nowhere
    // else.
    fs::copy_file(folder.path / "killed.db-wal", folder.path / "accounts.db-wal");
    EXPECT_TRUE(Accounts(folder.path / "accounts.db").loadPlayer(player.id));
}

// A copy is older, and so only for what is lost.
TEST(Damage, takesFromACopyOnlyWhatIsLost) {
    const struct {
        const char* what;
        void (*harm)(const fs::path& store);
        // How many cities at least must still have the name that was saved after the copy was
        // made.
        int leastNewest;
    } cases[] = {
        {"cut off", [](auto& store) { fs::resize_file(store, fs::file_size(store) * 9 / 10); }, cities / 2},
        {"a wrong letter in a name",
         [](auto& store) {
             std::fstream file(store, std::ios::in | std::ios::out | std::ios::binary);
             // This reads to the end of the file. The seek that follows is also needed to turn the
             // stream from reading to writing.
             const std::string all(std::istreambuf_iterator<char>(file), {});
             file.seekp(static_cast<std::streamoff>(all.find("Anna")));
             // This byte occurs nowhere in UTF-8. The pages keep their form, and only the text of
             // one city is wrong.
             file << '\xC1';
         },
         cities - 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Folder folder;
        const fs::path store = folder.path / "accounts.db";
        fill(store, true);
        {
            Accounts accounts(store);
            for (int id = 1; id <= cities; ++id) {
                PlayerState player = *accounts.loadPlayer(id);
                player.name = "Anna";
                accounts.savePlayers(std::array{const_cast<const PlayerState*>(&player)});
            }
        }
        c.harm(store);
        Accounts accounts(store);
        EXPECT_EQ(wholeCities(accounts), cities);
        int newest = 0;
        for (int id = 1; id <= cities; ++id) newest += accounts.loadPlayer(id)->name == "Anna";
        EXPECT_GE(newest, c.leastNewest);
        // At least one city must have come from the copy, or the harm has hit nothing and the test
        // shows nothing.
        EXPECT_LT(newest, cities);
    }
}
