/*
 * Plays sessions in which the key or the saved files are lost, locked or unwritable, or the server
 * changes, and checks which city comes back and whether an alert comes first. The fixture installs
 * a fake password service; a test sets its mood, calls startAgain and compares the account's id or
 * token with the one read earlier. Moods and files have to change before startAgain or before an
 * alert is answered, because that is when the game tries again.
 */
#include <atomic>
#include <map>
#include <mutex>

#include "base/i18n.h"
#include "game/session/ProfilePlaces.h"
#include "journey/HomeCity.h"
#include "platform/Alert.h"
#include "platform/Files.h"
#include "platform/LocalStore.h"
#include "services/DocumentConfiguration.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "state/UserInfo.h"

namespace {

// The system's keeper of passwords, in any mood.
class Keyring : public platform::SecretService {
public:
    enum Mood { willing, refuses, hasLostIt, saysNothing };
    std::atomic<Mood> mood = willing;

    // No value stands for refuses, an empty text for hasLostIt, and a willing keyring also answers
    // an unknown key with an empty text. The wait for saysNothing comes before the lock, so store
    // and count still work meanwhile.
    std::optional<std::string> lookUp(const std::string& key) override {
        while (mood == saysNothing) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (mood == refuses) return {};
        const std::lock_guard lock(mutex_);
        return mood == hasLostIt ? "" : secrets_[key];
    }
    // Takes the text in every mood, so what is saved while lookUp fails can be found once the mood
    // is willing.
    bool store(const std::string& key, const std::string& text) override {
        const std::lock_guard lock(mutex_);
        secrets_[key] = text;
        return true;
    }
    void clear(const std::string&) override {}
    std::size_t count() {
        const std::lock_guard lock(mutex_);
        return secrets_.size();
    }

private:
    std::mutex mutex_;
    std::map<std::string, std::string> secrets_;
};

class WithAKeyring : public HomeCity {
protected:
    // The member keyring is initialised before this body runs, although it is declared further
    // down. The destructor's body runs before keyring and the base class go, so the service is
    // taken out while both still exist.
    WithAKeyring() { platform::useSecretService(keyring); }
    ~WithAKeyring() override { platform::useSecretService(nullptr); }

    std::string account() { return get<UserInfo>().gameProfile.gameId; }

    std::shared_ptr<Keyring> keyring = std::make_shared<Keyring>();
};

}  // namespace

TEST_F(WithAKeyring, neverLosesTheCityToIt) {
    pilot->waitFor([&] { return seesCity(); });
    const std::string player = account();
    pilot->waitFor([&] { return keyring->count() == 1; });
    pilot->play(0.1);

    const struct {
        Keyring::Mood mood;
        const char* what;
    } cases[] = {{Keyring::refuses, "the player has pressed Cancel, or there is no service"},
                 {Keyring::hasLostIt, "another service than the last time"},
                 {Keyring::saysNothing, "it waits for a password, and the game goes on meanwhile"}};
    for (const auto& c : cases) {
        keyring->mood = c.mood;
        startAgain();
        // With saysNothing the lookup is still looping here, so the alert can only come if the
        // game does not wait for its end.
        pilot->waitFor([] { return platform::shownAlert().has_value(); }, 60);
        pilot->save("locked");
        EXPECT_FALSE(seesCity()) << c.what;
        // Has to precede the answer, or the new try meets the old mood. It also releases a lookup
        // that still loops.
        keyring->mood = Keyring::willing;
        pilot->answerAlert("Try again");
        pilot->waitFor([&] { return seesCity(); });
        EXPECT_EQ(account(), player) << c.what;
    }
}

// After a new password or a new system, the keyring may be empty for good.
TEST_F(WithAKeyring, letsThePlayerBeginAnewWithoutIt) {
    const struct {
        Keyring::Mood mood;
        int tries;  // before a new city is offered: the player may only have mistyped
    } cases[] = {{Keyring::hasLostIt, 0}, {Keyring::refuses, 1}};
    // With hasLostIt the inner loop is skipped and the first alert must already offer the new
    // city. With refuses the first alert has one button and the second makes the offer. The second
    // round starts from the city begun in the first, so player is read afresh.
    for (const auto& c : cases) {
        pilot->waitFor([&] { return seesCity(); });
        const std::string player = account();
        pilot->play(0.1);  // the keyring takes the key
        keyring->mood = c.mood;
        startAgain();
        for (int i = 0; i < c.tries; ++i) {
            pilot->waitFor([] { return platform::shownAlert().has_value(); });
            EXPECT_EQ(platform::shownAlert()->buttons.size(), 1u);
            pilot->answerAlert("Try again");
        }
        pilot->waitFor([] { return platform::shownAlert().has_value(); });
        pilot->save("lost");
        pilot->answerAlert("New city");
        pilot->waitFor([&] { return seesCity(); });
        EXPECT_NE(account(), player);
        const std::string next = account();
        keyring->mood = Keyring::willing;
        startAgain();
        pilot->waitFor([&] { return seesCity(); });
        EXPECT_EQ(account(), next);
    }
}

// A start with "sudo" leaves files that are not the player's.
TEST_F(WithAKeyring, saysWhereAnUnreadableKeyIs) {
    pilot->waitFor([&] { return seesCity(); });
    const std::string player = account();
    const std::filesystem::path file = platform::settingsFolder().path() / "VarnProtected",
                                aside = file.string() + ".aside";
    std::filesystem::rename(file, aside);
    std::filesystem::create_directory(file);  // not even root can read that
    startAgain();
    pilot->waitFor([] { return platform::shownAlert().has_value(); });
    pilot->save("unreadable");
    EXPECT_NE(platform::shownAlert()->message.find(file.parent_path()), std::string::npos);
    // The directory must go first, since a file cannot be renamed onto it, and both steps must
    // precede the answer so that the new try finds the file.
    std::filesystem::remove(file);
    std::filesystem::rename(aside, file);
    pilot->answerAlert("Try again");
    pilot->waitFor([&] { return seesCity(); });
    EXPECT_EQ(account(), player);
}

// A full disk, for example.
TEST_F(WithAKeyring, isNotNeededToPlay) {
    pilot->waitFor([&] { return seesCity(); });
    const std::filesystem::path folder = platform::settingsFolder().path();
    // With these files gone there is nothing left to unlock, so a city must appear without an
    // alert; the trouble shows only during play, as a notice naming the folder.
    std::filesystem::remove(folder / "VarnProtected");
    std::filesystem::remove(platform::storageFolder().path() / "VarnProtectedSpare");
    std::filesystem::remove(folder / "VarnSharedObjects");
    keyring->mood = Keyring::hasLostIt;
    for (const char* file : {"VarnProtected.new", "VarnSharedObjects.new"})
        std::filesystem::create_directory(folder / file);  // so that nothing can be written
    startAgain();
    pilot->waitFor([&] { return seesCity(); });
    EXPECT_FALSE(platform::shownAlert());
    pilot->play(1.5);
    pilot->save("not-kept");
    EXPECT_TRUE(pilot->sees(i18n1("ui.keyring.notkept", folder.string())));
}

// A friend's server knows nobody from here.
TEST_F(WithAKeyring, findsTheOwnCityAfterAVisitElsewhere) {
    pilot->waitFor([&] { return seesCity(); });
    const std::string home = theConstants().WEB_API_END_POINT_URL, player = account();

    Server::Options options;
    options.content = sourceFolder() + "/content";
    options.accounts = ":memory:";
    // Port 0 lets the system pick a free one, so the address can be put together only once the
    // server exists.
    options.webPort = options.gamePort = options.chatPort = 0;
    Server friends(options);
    Connections visit;
    visit += platform::theLoop().onPoll([&] { friends.poll(); });
    const std::string door = ":" + std::to_string(friends.webPort()) + "/api";
    theConstants().WEB_API_END_POINT_URL = "http://localhost" + door;
    startAgain();
    pilot->waitFor([&] { return seesCity(); });
    EXPECT_FALSE(platform::shownAlert());
    const std::string token = get<UserInfo>().gameProfile.gameToken;

    theConstants().WEB_API_END_POINT_URL = home;
    // Two starts, because the first could reach the home account and still save something that
    // leads the next one astray.
    for (int start = 0; start < 2; ++start) {
        startAgain();
        pilot->waitFor([&] { return seesCity(); });
        EXPECT_EQ(account(), player);
    }

    theConstants().WEB_API_END_POINT_URL = "http://127.0.0.1" + door;  // the same, by its number
    startAgain();
    pilot->waitFor([&] { return seesCity(); });
    EXPECT_EQ(get<UserInfo>().gameProfile.gameToken, token);
    EXPECT_EQ(get<DocumentConfiguration>().getParameter(DocumentConfiguration::WEB_API_END_POINT_URL),
              theConstants().WEB_API_END_POINT_URL);

    // Another server has taken that one's place, and does not know the key. It is still good at the old name.
    const std::string place = ProfilePlaces("http://localhost" + door).key();
    EncryptedLocalStoreUtil::setLocalData(place, R"({"gameId":"1","gameToken":"of another server"})");
    startAgain();
    pilot->waitFor([] { return platform::shownAlert().has_value(); });
    pilot->answerAlert("Reload");
    pilot->waitFor([&] { return seesCity(); });
    EXPECT_EQ(ProfilePlaces("http://localhost" + door).key(), place);
}
