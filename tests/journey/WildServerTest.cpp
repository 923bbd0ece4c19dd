/*
 * Lets a server send random messages while the player taps about, and checks that the city can
 * still be reached afterwards and that a newcomer's lessons go on. A round begins with what the
 * test wants to do in the city, goes on with a restart and login amid the nonsense, and ends with
 * a quiet server and the city in sight. The number of the round is the seed for both the messages
 * and the taps, so a failed round can be played again by itself.
 */
#include <cstdlib>

#include "base/Log.h"
#include "game/attack/AttackEvents.h"
#include "game/news/BattleReportManager.h"
#include "game/session/ProfilePlaces.h"
#include "journey/FirstEvening.h"
#include "journey/MadServer.h"
#include "net/ServerConnection.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/StartUpEvents.h"

namespace {

// An unset variable gives the default. Text that is no number gives 0, as atoi does, so a word in
// VARN_WILD_ROUNDS means that no round is played.
int setting(const char* name, int otherwise) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

// A server that says whatever comes to its mind, whenever it likes, while the player taps about.
class WildServer : public FirstEvening {
protected:
    explicit WildServer(bool isNewcomer = false) : FirstEvening(World{.isNewcomer = isNewcomer}) {}

    // Each with a new player and other random numbers. VARN_WILD_ROUNDS asks for more rounds than the suite
    // has, VARN_WILD_FIRST for others.
    void playRounds(int count, const std::function<void(int)>& play) {
        const int first = setting("VARN_WILD_FIRST", 1);
        reachCity();
        // With VARN_WILD_FIRST=5 and VARN_WILD_ROUNDS=2 this plays rounds 5 and 6.
        for (int round = first; round < first + setting("VARN_WILD_ROUNDS", count); ++round) {
            SCOPED_TRACE("VARN_WILD_FIRST=" + std::to_string(round));
            mad.begin(static_cast<unsigned>(round));
            trace("Round " + std::to_string(round));
            // The first round takes the player the fixture has started with. For each later one
            // the local profile has to go before the restart, or the same player would come back.
            if (round != first) {
                EncryptedLocalStoreUtil::removeLocalData(ProfilePlaces().key());
                forgetFiles();
                startAgain();
                reachCity();
            }
            pilot->play(3);
            play(round);
            // It raves at the login, too. But whatever it has done, the next start leads to the city.
            mad.raves = true;
            forgetFiles();
            startAgain();
            rave(80);
            mad.raves = false;
            if (client.context()) startAgain();
            reachCity();
        }
    }
    // So that they come with the next login.
    static void forgetFiles() {
        using namespace ConfigFileNameUtil;
        for (const std::string_view file : {KEY_CONFIG_FILE_NAME_DOMAIN, KEY_CONFIG_FILE_NAME_CLIENT,
                                            KEY_CONFIG_FILE_NAME_VISUAL, KEY_CONFIG_FILE_NAME_ACHIEVEMENT,
                                            KEY_CONFIG_FILE_NAME_LANGUAGE, KEY_CONFIG_FILE_NAME_NPC_CITIES})
            EncryptedLocalStoreUtil::removeLocalData(file);
    }
    // An alert may turn up at any time and bar the way, so the condition itself presses it away
    // each time it is asked.
    void reachCity() {
        pilot->waitFor([&] {
            pressOn();
            return seesCity();
        });
    }
    // Presses the last button, so index 1 of two. Without an alert it does nothing and can be
    // called at any moment.
    static void pressOn() {
        if (platform::shownAlert())
            platform::pressAlertButton(static_cast<int>(platform::shownAlert()->buttons.size()) - 1);
    }

    // Plays 0.05 for each moment, so 80 moments make 4. It leaves mad.raves switched on: who wants
    // quiet afterwards has to switch it off.
    void rave(int moments) {
        mad.raves = true;
        for (int i = 0; i < moments; ++i) {
            pressOn();
            // Asked anew each time, since a message or a tap may have ended the game, and then
            // there is no connection to deliver to.
            if (client.context()) get<GameServerConnection>().deliver(mad.anything());
            if (mad.random.upTo(3) == 0) tapAbout();
            pilot->play(0.05);
        }
    }
    void tapAbout() {
        // Draws from the same random source as the server, so that the seed of the round settles
        // the taps too.
        const auto anywhere = [this] {
            return Point{static_cast<double>(mad.random.upTo(1136)),
                         static_cast<double>(mad.random.upTo(640))};
        };
        if (mad.random.upTo(4) == 0)
            pilot->drag(anywhere(), anywhere());
        else
            pilot->tap(anywhere());
    }

    GameModeType mode() { return get<GlobalInfo>().gameMode; }
    void search() {
        // Before the tap, so that the search itself already meets the nonsense. sendHero leaves
        // this to its caller, because there the battle has to begin properly first.
        mad.raves = true;
        pilot->tap("war");
    }
    void sendHero() {
        pilot->tap("war");
        pilot->waitFor([&] { return mode() == GameModeType::BATTLE; });
        pilot->play(3);
        pilot->tap(Point{300, 330});
        pilot->play(2);
    }
    // What others have done can be seen again, so somebody else has done this.
    void watchABattle() {
        sendHero();
        get<EventBus>().dispatch(LeaveBattleEvent::END_BATTLE);
        BattleReportManager& news = get<BattleReportManager>();
        pilot->waitFor([&] { return !news.battleReports().empty(); });
        get<EventBus>().dispatch(LeaveBattleEvent::RETURN_HOME);
        pilot->waitFor([&] { return mode() == GameModeType::NORMAL; });
        // A copy, since setBattleReports below replaces the reports it was taken from.
        wire::BattleReport report = news.battleReports().front();
        report.attackerId = 999;

        mad.raves = true;
        mad.calm = 50;
        // The report is set again each time, as the server may have put other news in its place.
        // The loop ends as soon as the city or its normal mode is left, at the latest after ten
        // attempts.
        for (int i = 0; i < 10 && seesCity() && mode() == GameModeType::NORMAL; ++i) {
            get<BattleReportManager>().setBattleReports({report});
            get<BattleReportManager>().getBattleDetail(*report.battleDetailId, connections);
            pilot->play(0.5);
        }
        mad.calm = 300;
    }

    // relay belongs to a base class and so exists before mad is built on it.
    MadServer mad{relay};
};

class WildServerForNewcomers : public WildServer {
protected:
    WildServerForNewcomers() : WildServer(true) {}
};

}  // namespace

TEST_F(WildServer, costsThePlayerNothingButTime) {
    playRounds(4, [&](int round) {
        // Rounds divisible by 4 do none of these and only rave, so the four rounds played by
        // default take each way once.
        if (round % 4 == 1) watchABattle();
        if (round % 4 == 2) sendHero();
        if (round % 4 == 3) search();
        rave(80);
    });
}

// Who follows the arrow all the same comes further, at the latest after the next start.
TEST_F(WildServerForNewcomers, doesNotEndTheLessons) {
    playRounds(1, [&](int round) {
        const auto learnFor = [&](double seconds) {
            const auto end = pilot->clock.now() + static_cast<std::int64_t>(seconds * 1000);
            learn([&] { return pilot->clock.now() > end; });
        };
        // Round 1 learns for 20 seconds before the raving starts, round 11 for 220 and round 12
        // not at all, so different rounds disturb different lessons.
        learnFor(round % 12 * 20);
        always = [&] { rave(3); };
        learnFor(20);
        // Taken back before the round goes on, or each later learn would rave as well, also the
        // last one, which has to get further.
        always = nullptr;
    });
    const int reached = step();
    learn([&] { return isOver() || step() != reached; });
}
