#include "server/Names.h"

#include <gtest/gtest.h>

#include "server/Accounts.h"
#include "server/Folder.h"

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
    for (const Case& c : cases) EXPECT_EQ(names.take(2, c.name), c.isFree) << c.what;
    EXPECT_TRUE(names.take(1, "Berta"));
    EXPECT_TRUE(names.take(2, "Alice")) << "it is free again";
}

TEST(Names, ofAnOldStoreStay) {
    const Folder folder;
    const auto file = folder.path / "accounts.db";
    const auto stored = [](std::int64_t id, const char* name) {
        PlayerState player;
        player.id = id;
        player.name = name;
        return player;
    };
    {
        Accounts accounts(file);
        const PlayerState anna = stored(accounts.create().id, "Anna"),
                          other = stored(accounts.create().id, "Anna");
        accounts.savePlayers(std::array{&anna, &other});
    }
    Accounts accounts(file);
    EXPECT_EQ(accounts.loadPlayer(2)->name, "Anna");
    EXPECT_FALSE(accounts.takeName(accounts.create().id, "Anna"));
    EXPECT_TRUE(accounts.takeName(2, "Berta"));
}
