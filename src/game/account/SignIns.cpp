/*
 * Keeps one session for each platform and turns the sign-in and sign-out events into calls to the
 * device's services. Their answers pass through updating(), which stores and announces the session
 * and then runs the follow-up. Facebook leads to a profile update, the other two to AUTHENTICATE.
 * Listeners and pending answers both hang on connections_.
 */
#include "game/account/SignIns.h"

#include "game/account/AccountLinks.h"
#include "services/Constants.h"
#include "services/StartUpEvents.h"
#include "state/UserInfo.h"

using platform::device::services;

namespace {

// The events are constants that live as long as the program, so a reference to them may be
// returned. Whatever is neither Facebook nor Google counts as Game Center.
const EventType<>& sessionUpdated(SignIns::Platform platform) {
    return platform == SignIns::Platform::facebook          ? FacebookManagerEvent::SESSION_UPDATED
           : platform == SignIns::Platform::googlePlayGames ? GoogleManagerEvent::SESSION_UPDATED
                                                            : GameCenterManagerEvent::SESSION_UPDATED;
}

}  // namespace

void SignIns::start() {
    const std::string& facebookId = theConstants().FACEBOOK_APP_ID;
    services().setUpFacebook(facebookId);
    services().reportInstallToFacebook(facebookId);
    services().showAchievementBanners();

    // What the player asks for. Each platform goes its own way into the game.
    connections_ += bus->listen(FacebookManagerEvent::LOG_IN, [this] {
        // A look comes first, so a player who is still signed in on the device is linked without
        // another sign-in.
        check(Platform::facebook, [this] {
            if (session(Platform::facebook)) return linkFacebook();
            signIn(Platform::facebook, [this] { linkFacebook(); });
        });
    });
    connections_ += bus->listen(GoogleManagerEvent::SIGN_IN, [this] {
        check(Platform::googlePlayGames, [this] {
            if (session(Platform::googlePlayGames)) return enterGame();
            signIn(Platform::googlePlayGames);  // the next login tells of it
        });
    });
    connections_ += bus->listen(GameCenterManagerEvent::SIGN_IN, [this] {
        // The follow-up also runs after a failed attempt, hence the second question for the
        // session.
        signIn(Platform::gameCenter, [this] {
            if (session(Platform::gameCenter)) enterGame();
        });
    });
    connections_ += bus->listen(FacebookManagerEvent::LOG_OUT, [this] { signOut(Platform::facebook); });
    connections_ += bus->listen(GoogleManagerEvent::SIGN_OUT, [this] { signOut(Platform::googlePlayGames); });
}

// Does nothing when nobody is signed in, so it can follow a failed attempt too.
void SignIns::linkFacebook() {
    if (const Session& session = sessions_[Platform::facebook])
        bus->dispatch(WebUpdateProfileEvent::UPDATE_PROFILE, {Platform::facebook, session});
}

// Whoever plays already is not interrupted.
void SignIns::enterGame() {
    if (user->gameProfile.gameId.empty()) bus->dispatch(WebAPIEvent::AUTHENTICATE);
}

// --- The platforms

void SignIns::check(Platform platform, std::function<void()> then) {
    services().checkSession(platform, updating(platform, std::move(then), false));
}
void SignIns::signIn(Platform platform, std::function<void()> then) {
    services().signIn(platform, updating(platform, std::move(then)));
}
void SignIns::signOut(Platform platform) {
    // The look brings sessions_ up to date, and signOut is called only if somebody is really
    // there.
    check(platform, [this, platform] {
        if (session(platform)) services().signOut(platform, updating(platform, {}));
    });
}

void SignIns::end(Platform platform) {
    // The answer is ignored because the session is forgotten right below, whatever it says. Game
    // Center is not signed out, just forgotten here.
    if (platform != Platform::gameCenter) services().signOut(platform, {connections_, [](const Session&) {}});
    update(platform, {});
}
void SignIns::endAll() {
    for (const Platform platform : platforms) end(platform);
}

// For a mere look, isAttempt is false: nobody before and nobody now stays silent, but somebody
// before and nobody now is announced. `then` runs in either case, and after the update, so it sees
// the new session.
SignIns::Answer SignIns::updating(Platform platform, std::function<void()> then, bool isAttempt) {
    return Answer(connections_, [=, this](const Session& session) {
        // That there is still nobody is no news: a sign-in that begins with a look has not failed yet.
        if (isAttempt || session || sessions_[platform]) update(platform, session);
        if (then) then();
    });
}

void SignIns::update(Platform platform, const Session& session) {
    // A name without its proof, or none at all, is nobody.
    const bool isSomebody =
        session && !session->id.empty() && (platform != Platform::facebook || !session->token.empty());
    // A Facebook session with an id but an empty token is stored as nobody, while Google needs the
    // id alone. It is stored before the event goes out, so listeners that call session() get the
    // new state.
    sessions_[platform] = isSomebody ? session : Session{};
    bus->dispatch(sessionUpdated(platform));
}
