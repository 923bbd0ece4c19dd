#include "journey/Phone.h"
#include "platform/Alert.h"

using Platform = Phone::Platform;
using Manner = Phone::Manner;

TEST_F(WithAPhone, findsTheCityOfASignInOnEveryDevice) {
    const Folder first, second;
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
        const Folder old, fresh;
        phone->manner = c.manner;
        phone->signedIn = {{c.platform, {.id = "4711", .name = "Anna", .token = "let me in"}}};
        take(old);
        const std::string anna = city();
        EXPECT_NE(anna, before) << "somebody new";
        take(fresh);
        EXPECT_EQ(city(), anna);
        EXPECT_TRUE(phone->signedIn.contains(c.platform)) << "nobody is signed out for it";
        phone->signedIn.clear();
        take(old);
        EXPECT_EQ(city(), anna) << "the first device keeps its own key";
        before = anna;
    }
}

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
        const std::string name = keepsTheOld ? "Anna" : "Bert";
        phone->signedIn = {{Platform::googlePlayGames, {.id = name, .name = name}}};
        take(old);
        const std::string oldCity = city();
        phone->signedIn.clear();
        take(fresh);
        const std::string newCity = city();
        ASSERT_NE(newCity, oldCity);

        phone->signedIn = {{Platform::googlePlayGames, {.id = name, .name = name}}};
        startAgain();
        pilot->waitFor([] { return platform::shownAlert().has_value(); }, 60);
        EXPECT_EQ(platform::shownAlert()->buttons, (std::vector{newCity, oldCity}));
        pilot->save("merge-choice");
        const std::string kept = keepsTheOld ? oldCity : newCity;
        pilot->answerAlert(kept);
        pilot->waitFor([] { return platform::shownAlert().has_value(); });
        pilot->save("merge-done");
        pilot->answerAlert("Reload");
        EXPECT_EQ(city(), kept);
        take(old);
        EXPECT_EQ(city(), kept) << "whoever knew the other city finds this one";
        phone->signedIn.clear();
        startAgain();
        EXPECT_EQ(city(), kept) << "also without a sign-in";
    }
}
