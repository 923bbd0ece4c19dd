/*
 * Signs players in through a simulated phone and checks which city they get. Each Folder plays the
 * part of a device: taking one starts the game with what that device knows, while the accounts of
 * the platforms are set on the phone. Where device and account lead to different cities, the
 * player is asked by an alert, and the answer holds after a reload. The last test reads the whole
 * log of such runs and looks for secrets in it.
 */
#include "game/account/AccountLinks.h"
#include "game/account/SignIns.h"
#include "game/account/SocialAccountPanels.h"
#include "game/phone/PaymentsManager.h"
#include "game/session/Support.h"
#include "game/session/UserIdentificationManager.h"
#include "journey/Phone.h"
#include "platform/Alert.h"
#include "ui/windows/GenericWindow.h"

using Platform = Phone::Platform;
using Manner = Phone::Manner;

namespace {

// Nothing in the game opens the panel. It needs a place where it can be seen.
class WindowForDevelopers;
struct WindowForDevelopersParams : WindowParamsOf<WindowForDevelopers, WindowForDevelopersParams> {
    WindowForDevelopersParams() : WindowParamsOf(616, 330) {}
};
class WindowForDevelopers : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

protected:
    void initLayout() override {
        GenericWindow::initLayout();
        setHeader("Settings");
        // Placed by hand below the header, and added before the layout is validated, so that the
        // panel is part of it.
        add<SettingsDebugPanel>(windowWidthDp())->setPosition(0, 90);
        validateLayout();
    }
};

}  // namespace

// The platform may answer within the call, later or twice. Each time, a second device that shares
// nothing with the first but the account has to find the same city.
TEST_F(WithAPhone, findsTheCityOfASignInOnEveryDevice) {
    const struct {
        const char* what;
        Platform platform;
        Manner manner;
    } cases[] = {{"within the call", Platform::googlePlayGames, Manner::atOnce},
                 {"later", Platform::gameCenter, Manner::later},
                 {"twice", Platform::facebook, Manner::twice}};
    std::string before;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Folder first, second;
        phone->manner = c.manner;
        phone->signedIn = {{c.platform, {.id = "4711", .name = "Anna", .token = "let me in"}}};
        take(first);
        const std::string anna = city();
        // In the first round this only says that there is a city at all. After that it shows that
        // the same id on another platform is somebody else.
        EXPECT_NE(anna, before) << "somebody new";
        take(second);
        EXPECT_EQ(city(), anna);
        EXPECT_TRUE(phone->signedIn.contains(c.platform)) << "nobody is signed out for it";
        before = anna;
    }
}

// The platform's answer never comes, so there is a city only if the login goes on without it.
TEST_F(WithAPhone, doesNotWaitForEverForAPlatform) {
    phone->manner = Manner::never;
    startAgain();
    EXPECT_FALSE(city().empty());
}

// Somebody has begun on a new device before they signed in.
TEST_F(WithAPhone, keepsTheCityThatThePlayerChooses) {
    for (const bool keepsTheOld : {true, false}) {
        SCOPED_TRACE(keepsTheOld ? "the old one" : "the new one");
        const Folder old, fresh;
        // Each round needs an account of its own, because the server still knows the one from the
        // round before.
        const std::string name = keepsTheOld ? "Anna" : "Bert";
        phone->signedIn = {{Platform::googlePlayGames, {.id = name, .name = name}}};
        take(old);
        const std::string oldCity = city();
        // Has to come before the fresh device is taken, or the account would lead it straight to
        // the old city and there would be nothing to choose.
        phone->signedIn.clear();
        take(fresh);
        const std::string newCity = city();
        ASSERT_NE(newCity, oldCity);

        phone->signedIn = {{Platform::googlePlayGames, {.id = name, .name = name}}};
        startAgain();
        pilot->waitFor([] { return platform::shownAlert().has_value(); }, 60);
        // The city of this device comes first, then that of the account.
        EXPECT_EQ(platform::shownAlert()->buttons, (std::vector{newCity, oldCity}));
        pilot->save("merge-choice");
        const std::string kept = keepsTheOld ? oldCity : newCity;
        pilot->answerAlert(kept);
        // This is a second alert, which follows the choice. Only its button loads the city that
        // was kept.
        pilot->waitFor([] { return platform::shownAlert().has_value(); });
        pilot->save("merge-done");
        pilot->answerAlert("Reload");
        EXPECT_EQ(city(), kept);
        // From here on, only what the old device itself remembers can lead to the city. If the new
        // city was kept, that device has never shown it before.
        phone->signedIn.clear();
        take(old);
        EXPECT_EQ(city(), kept) << "whoever knew the other city finds this one, also without a sign-in";
    }
}

// Goes through a login that is broken off, one that succeeds, a logout, and a login on a second
// device whose city is another one.
TEST_F(WithAPhone, linksFacebookToTheCityThatIsPlayed) {
    const Folder first, second;
    take(first);
    const std::string old = city();
    const auto logIn = [&] {
        get<MediatorMap>().map<GenericWindowMediator<WindowForDevelopers>>();
        showWindow<WindowForDevelopersParams>(get<EventBus>());
        pilot->play(1);
        pilot->tap("FB LOG IN");
        pilot->play(1);
    };
    const auto linked = [&] { return get<UserIdentificationManager>().linked(Platform::facebook); };
    logIn();
    EXPECT_FALSE(linked()) << "the player has closed the platform's window";
    pilot->save("signed-out");
    // These accounts are not signed in yet. They are what a login through the panel can find,
    // which is why the first attempt above came to nothing.
    phone->mayBeSignedIn = {{Platform::facebook, {.id = "4711", .name = "Anna", .token = "let me in"}},
                            {Platform::googlePlayGames, {.id = "Anna", .name = "Anna"}}};
    logIn();
    pilot->tap("G+ SIGN IN");
    pilot->play(1);
    ASSERT_TRUE(linked());
    EXPECT_EQ(linked()->id, "4711");
    pilot->save("debug-panel");
    pilot->tap("FB LOG OUT");
    pilot->play(1);
    EXPECT_TRUE(pilot->sees("FB LOG IN"));
    // Logging out ends the sign-in on the phone only. The link between account and city stays, and
    // the second device depends on it.
    EXPECT_TRUE(linked()) << "the account still knows her";

    // Without this, the second device would be signed in from the start and get the old city
    // without being asked.
    phone->signedIn.clear();
    take(second);
    ASSERT_NE(city(), old);
    logIn();
    pilot->waitFor([] { return platform::shownAlert().has_value(); });
    pilot->answerAlert(old);
    pilot->waitFor([] { return platform::shownAlert().has_value(); });
    // The button ends this run of the game, so the city is asked for in the next one.
    endRunBy([&] { pilot->answerAlert("Reload"); });
    EXPECT_EQ(city(), old);
}

// No button does that yet: the next login would tell of them, too.
TEST_F(WithAPhone, linksWhoeverHasSignedInMeanwhile) {
    const struct {
        const char* what;
        Platform platform;
        Phone::Account account;
    } cases[] = {{"Google", Platform::googlePlayGames, {.id = "Anna", .name = "Anna"}},
                 {"Game Center", Platform::gameCenter, {.id = "Bert", .name = "Bert"}},
                 {"Facebook", Platform::facebook, {.id = "4711", .name = "Carl", .token = "let me in"}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Folder first, second;
        phone->signedIn.clear();
        take(first);
        const std::string old = city();
        phone->signedIn = {{c.platform, c.account}};
        // The result is of no interest here, hence the empty callback. The link itself is asked
        // for by the event that follows.
        get<SignIns>().check(c.platform, [] {});
        get<EventBus>().dispatch(WebUpdateProfileEvent::UPDATE_PROFILE, {c.platform, c.account});
        // The second device can find the city only once the link is made, so the test must not go
        // on before that.
        pilot->waitFor([&] { return get<UserIdentificationManager>().linked(c.platform).has_value(); });
        take(second);
        EXPECT_EQ(city(), old);
    }
    // An account without any data cannot be linked. It ends in an alert whose button starts the
    // game anew.
    get<EventBus>().dispatch(WebUpdateProfileEvent::UPDATE_PROFILE, {Platform::googlePlayGames, {}});
    pilot->waitFor([] { return platform::shownAlert().has_value(); });
    EXPECT_EQ(platform::shownAlert()->title, "Attention!") << "the server wants to know who it is";
    endRunBy([&] { pilot->answerAlert("Reload"); });
}

// They are sent to whoever helps with a problem.
TEST_F(WithAPhone, keepsSecretsOutOfEveryLog) {
    // Has to begin before the game starts again, so that the login is captured along with the
    // rest.
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    phone->signedIn = {{Platform::facebook, {.id = "4711", .name = "Anna", .token = "let me in"}}};
    // The purchase breaks off once it is paid, so it is left to the next start to finish it. That
    // brings the message that consumes it into the log.
    phone->breaksOff = Phone::Moment::afterPaying;
    startAgain();
    city();
    pilot->play(3);
    get<PaymentsManager>().purchase("keldrawyn_tiny_pack");
    pilot->play(1);
    // Copied before the restart. at() throws if nothing has been paid.
    const Phone::Purchase purchase = phone->paid.at(0);
    phone->breaksOff = Phone::Moment::none;
    startAgain();
    city();
    get<EventBus>().dispatch(WebContactSupportEvent::CONTACT,
                             {{"My address", "anna@varn.example", "Write to bert@varn.example, please"}});
    pilot->play(3);
    const std::string gameToken = get<UserIdentificationManager>().gameProfile()->gameToken;
    const std::string log = testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr();

    // Proves first that the messages with the secrets in them were logged at all. Otherwise their
    // absence below would mean nothing.
    for (const char* message : {"AuthenticationMessage", "PurchasePaymentMessage", "ConsumePaymentMessage",
                                "SendTicketMessage", "SetPushTokenMessage"})
        EXPECT_NE(log.find(message), log.npos) << message << " has not been sent";
    // None of these may be empty: find() would report an empty text at position 0, and the test
    // would fail.
    for (const std::string& secret :
         {gameToken, std::string("let me in"), std::string("@varn.example"), purchase.signature,
          purchase.receipt, purchase.transactionId, phone->pushToken})
        EXPECT_EQ(log.find(secret), log.npos) << secret;
}
