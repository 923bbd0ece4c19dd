#include "game/account/SignIns.h"

#include <gtest/gtest.h>

#include <optional>

#include "services/StartUpEvents.h"
#include "state/UserInfo.h"

namespace {

using Platform = SignIns::Platform;
using Session = SignIns::Session;

struct WithPlatforms : platform::device::Services {
    Session session, afterSignIn;
    bool isSlow = false;
    std::optional<platform::device::Answer<Session>> waiting;

    bool isSupported(platform::device::Service) const override { return true; }
    void checkSession(Platform, platform::device::Answer<Session> answer) override { answer(session); }
    void signIn(Platform, platform::device::Answer<Session> answer) override {
        // A kept answer lets the test decide what happens between the question and its answer.
        // Otherwise the new session is also remembered, so a later check would find it.
        if (isSlow)
            waiting = answer;
        else
            answer(session = afterSignIn);
    }
};

}  // namespace

TEST(SignIns, leadIntoTheGameEachInItsWay) {
    const auto phone = std::make_shared<WithPlatforms>();
    platform::device::useServices(phone);
    const Session anna = platform::device::Account{.id = "Anna"}, nobody;
    // Google logs in by the session found beforehand, and Game Center by what the sign-in answers.
    // That is why the same pair of sessions gives opposite results for the two. With a player id
    // of 7 the game is already running and neither logs in.
    const struct {
        const char* what;
        EventType<> signIn;
        Session before, after;
        const char* player;
        int logins;
    } cases[] = {
        {"Google, signed in already", GoogleManagerEvent::SIGN_IN, anna, {}, "", 1},
        {"Google, and the player still has to say PLAY", GoogleManagerEvent::SIGN_IN, {}, anna, "", 0},
        {"Google, while they play", GoogleManagerEvent::SIGN_IN, anna, {}, "7", 0},
        {"Game Center", GameCenterManagerEvent::SIGN_IN, {}, anna, "", 1},
        {"Game Center, which asks again", GameCenterManagerEvent::SIGN_IN, anna, {}, "", 0},
        {"Game Center, while they play", GameCenterManagerEvent::SIGN_IN, {}, anna, "7", 0},
    };
    for (const auto& c : cases) {
        Context context;
        int logins = 0;
        const Connection counting =
            context.get<EventBus>().listen(WebAPIEvent::AUTHENTICATE, [&] { ++logins; });
        // SignIns has to exist before the event is dispatched, or nobody would hear it.
        context.get<SignIns>();
        context.get<UserInfo>().gameProfile.gameId = c.player;
        phone->session = c.before;
        phone->afterSignIn = c.after;
        context.get<EventBus>().dispatch(c.signIn);
        EXPECT_EQ(logins, c.logins) << c.what;
    }

    // The block ends the context while the sign-in is still open. The answer then comes to a game
    // that is gone and must not reach into it; there is nothing to compare, the call only has to
    // return.
    phone->isSlow = true;
    {
        Context context;
        context.get<SignIns>();
        context.get<EventBus>().dispatch(GameCenterManagerEvent::SIGN_IN);
    }
    (*phone->waiting)(anna);  // the game has started again meanwhile
    platform::device::useServices(nullptr);
}

// Whoever waits for a sign-in asks again once it has failed, and not when it has only begun.
TEST(SignIns, haveNotFailedWhileTheyGoOn) {
    const auto phone = std::make_shared<WithPlatforms>();
    platform::device::useServices(phone);
    phone->isSlow = true;
    Context context;
    int news = 0;
    const Connection counting =
        context.get<EventBus>().listen(GoogleManagerEvent::SESSION_UPDATED, [&] { ++news; });
    context.get<SignIns>();
    context.get<EventBus>().dispatch(GoogleManagerEvent::SIGN_IN);
    // Telling of an update already here would make a waiting listener take the sign-in for failed.
    // The empty answer below is the failure, and it is told once.
    EXPECT_EQ(news, 0);
    (*phone->waiting)({});
    EXPECT_EQ(news, 1);
    platform::device::useServices(nullptr);
}
