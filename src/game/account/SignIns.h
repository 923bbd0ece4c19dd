#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>

#include "context/Context.h"
#include "game/account/SignInEvents.h"
#include "platform/Device.h"

struct UserInfo;

// The device's sign-in platforms: who is signed in there now, and what it leads to when a player signs in.
// Whether the game account knows them is another matter, see UserIdentificationManager.
class SignIns : public Service {
public:
    using Service::Service;
    using Platform = platform::device::Service;
    using Session = platform::device::Session;
    static constexpr std::array platforms{Platform::facebook, Platform::googlePlayGames,
                                          Platform::gameCenter};

    void start() override;

    const Session& session(Platform platform) { return sessions_[platform]; }
    // `then` runs when the platform has answered: within the call, later or never.
    void check(Platform platform, std::function<void()> then);
    // Whatever the platform says to it.
    void end(Platform platform);
    void endAll();

private:
    using Answer = platform::device::Answer<Session>;
    Answer updating(Platform platform, std::function<void()> then, bool isAttempt = true);
    void update(Platform platform, const Session& session);
    void signIn(Platform platform, std::function<void()> then = {});
    void signOut(Platform platform);
    void linkFacebook();
    void enterGame();

    std::map<Platform, Session> sessions_;
    Connections connections_;
    Needs<EventBus> bus{this};
    Needs<UserInfo> user{this};
};
