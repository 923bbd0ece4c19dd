#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "server/Folder.h"
#include "server/Visit.h"
#include "server/WebService.h"
#include "wire/Envelope.h"

// What cannot be read or written is told to players and operator, and harms nobody else.

using namespace wire;

namespace {

GenericMessage logIn(Accounts& accounts, const Accounts::Login& login) {
    GameService game(content(), accounts, {}, {});
    WebService web(content(), accounts, game, {}, "");
    AuthenticationMessage wish;
    if (login.id != 0) wish.gameId = login.id, wish.gameToken = login.token;  // else a newcomer
    return decode<GenericMessage>(web.answer(inEnvelope(wish))->whole());
}

// No file may grow.
class FullDisk {
public:
    FullDisk() {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before_);
        const rlimit none{0, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

private:
    rlimit before_{};
};

}  // namespace

TEST(Damage, ofACityConcernsOnlyItsOwner) {
    World world;
    Visitor anna(world, [](auto&) {}), bert(world, [](auto&) {});
    anna.leave();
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

TEST(Damage, isSeenBeforeAnybodyComes) {
    const Folder folder;
    const auto file = folder.path / "accounts.db";
    const Accounts::Login login = Accounts(file).create();
    {
        const FullDisk disk;
        EXPECT_THROW(Accounts{file}, StorageError);
    }
    Accounts accounts(file);
    const FullDisk disk;
    EXPECT_TRUE(*logIn(accounts, {}).underMaintenance) << "no place for a newcomer";
    EXPECT_FALSE(*logIn(accounts, login).underMaintenance);
}
