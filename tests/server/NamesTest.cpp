/*
 * Checks who may bear which name, first with Names alone and then through Accounts and its store.
 * A name is taken first and kept once it is saved, and until then the player holds both the old
 * and the new one. So a save that fails costs nobody a name.
 */
#include "server/Names.h"

#include <gtest/gtest.h>

#include "server/Accounts.h"
#include "server/Folder.h"

namespace {

PlayerState stored(std::int64_t id, const char* name) {
    PlayerState player;
    player.id = id;
    player.name = name;
    return player;
}

}  // namespace

TEST(Names, ofTwoPlayersDoNotLookAlike) {
    Names names;
    ASSERT_TRUE(names.take(1, "Alice"));
    EXPECT_TRUE(names.take(1, "ALICE")) << "her own name";
    const struct Case {
        const char* what;
        const char* name;
        bool isFree;
    } cases[] = {
        {"the same", "Alice", false},
        {"small", "alice", false},
        {"a capital i for the l", "AIice", false},
        {"with blanks", "Al ice", false},
        {"wide", "Ａｌｉｃｅ", false},
        {"in Cyrillic and Greek", "\u0391li\u0441\u0435", false},
        {"another accent", "Álice", true},
        {"longer", "Alice 2", true},
    };
    // Player 2 tries them in turn. The refused ones must leave no trace, and neither of the two
    // that are free looks like the name of player 1.
    for (const Case& c : cases) EXPECT_EQ(names.take(2, c.name), c.isFree) << c.what;
    ASSERT_TRUE(names.take(3, "Иван"));
    EXPECT_FALSE(names.take(2, "\u2D4Dван")) << "a letter of the Berbers";
    // Taking the new name does not free the old one. Only keep does, which is why player 2 gets
    // "Alice" after it.
    EXPECT_TRUE(names.take(1, "Berta"));
    names.keep(1, "Berta");
    EXPECT_TRUE(names.take(2, "Alice")) << "it is free again";
}

TEST(Names, areFreeOnceTheNextOneIsOnTheDisk) {
    Accounts accounts(":memory:");
    const std::int64_t anna = accounts.create().id, other = accounts.create().id;
    const auto save = [&](const char* name) {
        const PlayerState player = stored(anna, name);
        accounts.savePlayers(std::array{&player});
    };
    ASSERT_TRUE(accounts.takeName(anna, "Anna"));
    save("Anna");
    ASSERT_TRUE(accounts.takeName(anna, "Berta"));
    accounts.database().run("PRAGMA query_only = ON");  // as a full disk does
    EXPECT_THROW(save("Berta"), StorageError);
    accounts.database().run("PRAGMA query_only = OFF");
    EXPECT_FALSE(accounts.takeName(other, "Anna")) << "she is still called that";
    // Saving the old name again gives up the claim to "Berta", which never reached the disk.
    save("Anna");
    EXPECT_TRUE(accounts.takeName(other, "Berta")) << "nobody got it";
    ASSERT_TRUE(accounts.takeName(anna, "Clara"));
    save("Clara");
    EXPECT_TRUE(accounts.takeName(other, "Anna"));
}

TEST(Names, ofAnOldStoreStay) {
    const Folder folder;
    const auto file = folder.path / "accounts.db";
    {
        Accounts accounts(file);
        const PlayerState anna = stored(accounts.create().id, "Anna"),
                          other = stored(accounts.create().id, "Anna");
        // Saved without takeName, so the store holds the same name twice. Both players keep it
        // when it is opened again, and a third cannot have it.
        accounts.savePlayers(std::array{&anna, &other});
    }
    Accounts accounts(file);
    EXPECT_EQ(accounts.loadPlayer(2)->name, "Anna");
    EXPECT_FALSE(accounts.takeName(accounts.create().id, "Anna"));
    EXPECT_TRUE(accounts.takeName(2, "Berta"));
}
