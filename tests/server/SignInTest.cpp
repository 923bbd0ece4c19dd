/*
 * Checks which account a sign-in leads to, by a platform name, by the id and token that a device
 * knows, or by both, and how two accounts become one. Requests go straight into a WebService as
 * bytes and come back as bytes, without sockets. The accounts live in the world and not in the
 * service, so a test can replace the service and go on with the same players.
 */
#include <gtest/gtest.h>

#include "server/Visit.h"
#include "server/WebService.h"
#include "wire/ClientSettings.h"
#include "wire/Envelope.h"

using namespace wire;

namespace {

class SignInTest : public testing::Test {
protected:
    // The answer comes in an envelope of its own, whose data is decoded as the type that the
    // caller names.
    template <class Answer, class Request>
    Answer ask(const Request& request) {
        return decode<Answer>(*decode<GenericMessage>(web->answer({inEnvelope(request)})->whole()).data);
    }
    // An id of 0 stands for a device without an account; then neither id nor token is sent.
    WebAuthResponseMessage logIn(const std::string& google, const Accounts::Login& known = {}) {
        AuthenticationMessage wish;
        if (!google.empty()) wish.googleId = google;
        if (known.id != 0) wish.gameId = known.id, wish.gameToken = known.token;
        return ask<WebAuthResponseMessage>(wish);
    }
    // Only for answers that carry a user with id and token, since nothing is checked here.
    static Accounts::Login loginOf(const WebAuthResponseMessage& answer) {
        const WebUser& user = *answer.config->user;
        return {*user.id, *user.gameToken};
    }
    ResultCodes merge(std::vector<WebUser> users, std::int64_t kept) {
        MergeUserMessage wish;
        wish.users = std::move(users);
        wish.selectedUser = kept;
        return ask<MergeUserResponseMessage>(wish).resultCode;
    }

    // Must stay above the service, which is built from it and has to be destroyed first.
    World world;
    std::unique_ptr<WebService> open(const std::string& testKey) {
        return std::make_unique<WebService>(content(), world.accounts, *world.game, WebService::Addresses{},
                                            testKey);
    }
    std::unique_ptr<WebService> web = open("a key");
};

}  // namespace

// A name on a platform is no secret: whoever knows it would have the city.
TEST_F(SignInTest, countsOnlyAtADevelopersServer) {
    const Accounts::Login anna = loginOf(logIn("Anna"));
    EXPECT_EQ(loginOf(logIn("Anna")).id, anna.id);
    // The new service shares the accounts with the old one, so only the key makes the difference.
    web = open("");
    EXPECT_NE(loginOf(logIn("Anna")).id, anna.id);
    EXPECT_EQ(loginOf(logIn("", anna)).id, anna.id);
}

TEST_F(SignInTest, ofAFriendLeavesTheCityOfALentDeviceAlone) {
    const Accounts::Login anna = loginOf(logIn("Anna")), bert = loginOf(logIn("Bert"));
    // The device belongs to Anna's account, which has a platform name already, so Bert's name
    // changes nothing.
    const WebAuthResponseMessage answer = logIn("Bert", anna);
    EXPECT_EQ(loginOf(answer).id, anna.id);
    EXPECT_EQ(*answer.config->user->googleId, "Anna") << "so that the device signs Bert out";
    // Bert's name still leads to his own city and was not moved to Anna's.
    EXPECT_EQ(loginOf(logIn("Bert")).id, bert.id);
}

TEST_F(SignInTest, mergesAccountsAndLosesNothing) {
    Visitor anna(world, [](PlayerState& my) { my.gems = 1, my.fame = 10; });
    Visitor other(world, [](PlayerState& my) { my.gems = 2, my.fame = 20; });
    // This ties the name to the account that the device knows.
    EXPECT_EQ(loginOf(logIn("Anna", anna.login)).id, anna.id);
    // This account has no platform name yet, and the name belongs to another city, so the player
    // has to choose.
    const WebAuthResponseMessage choice = logIn("Anna", other.login);
    ASSERT_EQ(choice.resultCode, ResultCodes::USER_MERGE_REQUIRED);
    ASSERT_EQ(choice.mergeUsers.size(), 2u);

    // One right token is not enough: both accounts must be proved.
    std::vector<WebUser> stolen = choice.mergeUsers;
    stolen[1].gameToken = "guessed";
    EXPECT_EQ(merge(stolen, other.id), ResultCodes::INVALID_GAME_TOKEN);
    // The same account twice is no pair.
    EXPECT_EQ(merge({choice.mergeUsers[0], choice.mergeUsers[0]}, other.id),
              ResultCodes::RESULT_FAIL_GENERIC);
    world.accounts.saveSettings(anna.id, "loud");
    // The second time stands for a client that asks again. It must succeed as well.
    for (int times = 0; times < 2; ++times)
        EXPECT_EQ(merge(choice.mergeUsers, anna.id), ResultCodes::RESULT_SUCCESS);
    // A device that still knows the merged account may save, but must not overwrite the settings
    // of the one that was kept.
    const SetClientSettingsMessage late{
        .gameId = other.id, .gameToken = other.login.token, .settings = "of the other city"};
    EXPECT_EQ(ask<SetClientSettingsResponseMessage>(late).resultCode, ResultCodes::RESULT_SUCCESS);
    EXPECT_EQ(world.accounts.settings(anna.id), "loud");

    other.say(UserStatusMessage{.id = other.id});
    EXPECT_TRUE(other.client.isClosed) << "nobody plays on in a city that is not kept";
    // Both old logins and the name lead to the kept account.
    for (const Accounts::Login& login : {anna.login, other.login, loginOf(logIn("Anna"))})
        EXPECT_EQ(loginOf(logIn("", login)).id, anna.id);
    const auto ranking = world.accounts.ranking().from(1, 100, Ranking::Score::fame);
    // Ranks count from 1 and the list from 0, hence the minus one.
    EXPECT_EQ(
        ranking
            .at(static_cast<std::size_t>(world.accounts.ranking().rankOf(anna.id, Ranking::Score::fame) - 1))
            .id,
        anna.id);
    EXPECT_EQ(std::ranges::count_if(ranking, [](const auto& player) { return player.id > 0; }), 1);
    // Her gems were neither added to the other city nor deleted.
    EXPECT_EQ(other.state().gems, 2) << "it is still there for whoever has to mend something";
}
