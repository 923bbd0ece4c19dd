/*
 * Plays one evening per test parameter: random taps, keys and touches, drawn from a generator
 * seeded with that parameter, fall around events such as a raid, a refused request or a broken
 * connection. The accounts are written to a file first, and the evening then starts on that file.
 * Callbacks only set flags, when the game exits or a message passes, and the helpers act on them
 * later. An uncaught error or a non-zero exit code fails the test without stopping it. At the end
 * the game must still open its settings, or move its lessons on by a step.
 */
#include <array>
#include <cstdlib>
#include <random>

#include "base/Log.h"
#include "game/hud/BuildingSigns.h"
#include "game/hud/GaugeButton.h"
#include "journey/FirstEvening.h"
#include "net/ServerConnection.h"
#include "platform/NativeStage.h"
#include "server/Content.h"
#include "server/Experience.h"
#include "server/Folder.h"
#include "server/Player.h"
#include "velum/controls/Button.h"
#include "wire/BattleMessages.h"
#include "wire/BuildingMessages.h"
#include "wire/MessageClass.h"
#include "wire/ProgressMessages.h"
#include "wire/RankingMessages.h"
#include "wire/ResultCodes.h"
#include "wire/TrainingMessages.h"

namespace {

// The fallback is for an unset variable; text that does not begin with a number counts as 0.
int setting(const char* name, int otherwise) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

struct Chance {
    explicit Chance(int seed) : random(static_cast<unsigned>(seed)) {}
    // The bound must be above 0, so oneOf() needs a list that is not empty. Each call moves the
    // generator on: one more draw anywhere changes the rest of the evening.
    int upTo(int most) { return static_cast<int>(random() % static_cast<unsigned>(most)); }  // exclusive
    bool oneIn(int many) { return upTo(many) == 0; }
    auto& oneOf(auto& list) { return list[static_cast<std::size_t>(upTo(static_cast<int>(list.size())))]; }
    std::mt19937 random;
};

// Two whose cities have grown like a computer-run one. Works are about to end there, and so is the level.
class Neighbours : Folder {
protected:
    // The Accounts object is gone when this body ends, before Monkey's next base is given the same
    // file. At least one computer-run city must have this headquarters, or there is no plan to
    // choose.
    Neighbours(int headquarters, int seed) : chance(seed) {
        const Content content(sourceFolder() + "/content");
        std::vector<const Content::City*> plans;
        for (const Content::City& city : content.computerCities())
            if (city.headquarters == headquarters) plans.push_back(&city);
        Accounts accounts(file);
        for (Accounts::Login* login : {&somebody, &neighbour}) {
            *login = accounts.create();
            const PlayerState my = grown(content.rules(), *chance.oneOf(plans), login->id);
            accounts.savePlayers(std::array{&my});
        }
    }

    Chance chance;
    const std::filesystem::path file = path / "accounts.db";
    Accounts::Login somebody, neighbour;

private:
    PlayerState grown(const DomainInfo& rules, const Content::City& like, std::int64_t id) {
        const double now = DrivenClock().wallTime();
        PlayerState my = Player::newcomer(rules, id, now);
        my.name = "Player " + std::to_string(id);
        my.registered = 0;
        my.attacks = 99;  // no longer only against computer-run cities
        my.level = 3 * like.headquarters;
        my.gold = 1e9;
        my.gems = 3000;
        settle(my, *like.plan.buildings);

        Player player(rules, my);
        player.passTime(now + 1000);  // What the schools teach, before they take more pupils.
        for (const auto& [troop, stats] : player.state().troopStats) player.trainTroop(troop, true);
        for (const int hero : player.state().ownedHeroes)
            player.upgradeStat({.statType = wire::StatType::HERO_STAT, .unitId = hero, .statId = 1});
        player.upgrade({.instanceId = chance.oneOf(player.state().buildings).instanceId});
        my = player.state();
        // passTime() took the player 1000 ahead so that the schools' jobs could end; the state is
        // dated back so that the evening starts from now.
        my.asOf = now;
        // Jobs still open get between 4000 and 33,999 to run, each its own, so they end at
        // different moments of the evening.
        for (CityJob& job : my.jobs) job.remaining = 4000 + chance.upTo(30'000);
        my.experienceInLevel = Experience::neededAt(my.level) - 1;
        my.newFeatures.clear();
        return my;
    }
    static void settle(PlayerState& my, const wire::UserConstructionsSnapshot& plan) {
        my.buildings.clear();
        my.jobs.clear();
        const auto put = [&](const auto& building, int towerClass = 0) {
            // Ids count from 1 in the order of the calls below, which needs the list to be cleared
            // first: the main building gets 1, the next one 2.
            const int id = static_cast<int>(my.buildings.size()) + 1, type = *building.typeId;
            // They teach as they grow.
            const bool isSchool =
                type == BuildingTypeInfo::TROOP_ACADEMY || type == BuildingTypeInfo::SPELL_FACTORY;
            my.buildings.push_back({id, type, isSchool ? 0 : *building.level, building.position->x,
                                    building.position->y, 0, towerClass});
            // A school of level 3 starts at 0 with three jobs, for levels 1, 2 and 3, which have
            // 1, 2 and 3 left to run.
            for (int level = 1; isSchool && level <= *building.level; ++level)
                my.jobs.push_back({.subject = id, .target = level, .remaining = 1.0 * level});
        };
        put(*plan.mainBuilding);
        for (const auto& building : plan.resourceProducers) put(building);
        for (const auto& building : plan.resourceStorages) put(building);
        for (const auto& building : plan.utilityBuildings) put(building);
        for (const auto& building : plan.towers) put(building, *building.towerType);
        for (const auto& building : plan.traps) put(building);
    }
};

// Somebody who taps whatever there is, above all in the second in which something else begins or ends. The
// number of an evening brings the same again. For an hour of others, or for one of them (not with `./test`,
// which remembers how many there were):
//
//     VARN_MONKEY_FIRST=100 VARN_MONKEY_EVENINGS=1500 build-test/journey_tests --gtest_filter='*Monkey*'
class Monkey : protected Neighbours, public FirstEvening, public testing::WithParamInterface<int> {
protected:
    // Evening 1 has headquarters 2, evening 4 has 10, and evening 5 has 0, which means a newcomer.
    Monkey() : Monkey(std::array{0, 2, 5, 8, 10}[static_cast<std::size_t>(GetParam() % 5)]) {}
    // The order of the bases matters: Neighbours fills the file that FirstEvening is given. For a
    // newcomer the two grown accounts are still made, with headquarters 2, but playAs() is not
    // called.
    explicit Monkey(int headquarters)
        : Neighbours(std::max(headquarters, 2), GetParam()),
          FirstEvening({.accounts = file,
                        .isNewcomer = headquarters == 0,
                        .seed = static_cast<unsigned>(GetParam()),
                        .prepare = [=, this] {
                            if (headquarters > 0) playAs(somebody);
                        }}) {
        platform::theStage().injectHiding(true);  // Drawing would take most of the time.
        // Leaving is just noted here; goOn() starts the game again later, outside this callback.
        platform::theApplication().onExit = [this](int code) {
            EXPECT_EQ(code, 0) << "the game has given up";
            hasLeft_ = true;
        };
        connections += platform::theLoop().uncaughtError.add([](const platform::UncaughtError& error) {
            ADD_FAILURE() << error.className << ": " << error.message << "\n" << error.stack;
        });
        relay.change = [this](wire::GenericMessage& envelope) {
            hasWorkEnded_ |= envelope.type == wire::ConstructionEventNotification::messageType ||
                             envelope.type == wire::TroopTrainingEventNotification::messageType;
            const wire::MessageClass* type = wire::messageClassOf(*envelope.type);
            // The name is tested first, so a wanted refusal outlasts notifications and is used up
            // by the next response. The envelope keeps its own type, and its body is replaced by
            // one that holds just a failure code.
            if (type->name().ends_with("ResponseMessage") && std::exchange(isRefused_, false))
                envelope.data = wire::encode(wire::UpgradeBuildingResponseMessage{
                    .resultCode = wire::ResultCodes::RESULT_FAIL_GENERIC});
        };
    }
    // The handler holds this object's address and must not outlive it.
    ~Monkey() override { platform::theApplication().onExit = nullptr; }

    // --- What happens to them
    struct Meeting {
        const char* what;
        void (Monkey::*begin)();
    };
    std::vector<Meeting> meetings() {
        std::vector<Meeting> all{
            {"a new level", &Monkey::reachLevel},  {"a title", &Monkey::winTitle},
            {"a finished work", &Monkey::endWork}, {"a raid", &Monkey::loseABattle},
            {"a refusal", &Monkey::hearNo},        {"a lost line", &Monkey::loseTheLine}};
        // Each event comes once an evening. The standard leaves open how shuffle uses the
        // generator, so the order is sure to repeat only with the same standard library.
        std::ranges::shuffle(all, chance.random);
        return all;
    }
    // The trace is written before the event begins, so that it names the last event if the game
    // crashes. Without a city on the screen the event is skipped.
    void meet(const Meeting& meeting) {
        trace("Evening " + std::to_string(GetParam()) + ": after " + std::to_string(taps_) + " taps " +
              meeting.what);
        if (seesCity()) (this->*meeting.begin)();
    }

    // --- What they do
    void reachCity() {
        pilot->waitFor([this] {
            goOn();
            return seesCity();
        });
    }
    void goSomewhere() {
        if (chance.oneIn(2) && isAtHome()) pilot->tap("war");
        tapAbout(chance.upTo(4));
    }
    void tapAbout(double seconds) {
        // 1.2 seconds are 1200 on the pilot's clock. Each turn has to move that clock on, or the
        // loop would not end.
        for (const auto end = pilot->clock.now() + std::llround(seconds * 1000); pilot->clock.now() < end;) {
            ++taps_;
            if (chance.oneIn(12))
                pilot->press(platform::Key::back);
            else if (velum::hasVelum() && chance.oneIn(5))
                tapWithBothHands(somePlace(), somePlace());
            else
                pilot->tap(somePlace());
            goOn();
        }
    }
    // By what the screen offers.
    void goHome() {
        // At most 600 turns of half a second, or five minutes; after that it gives up silently and
        // the caller has to notice.
        for (int i = 0; i < 600 && !isAtHome(); ++i) {
            pilot->play(0.5);
            goOn();
            if (!seesCity() || isAtHome()) continue;
            if (root().isCelebrating() && i % 2 == 0)  // else a window may lie above it
                pilot->tap(somewhere);
            else if (const auto act = whatTheScreenAsksFor())
                act();
            else if (mode() != GameModeType::NORMAL && isReached("Retreat"))
                pilot->tap("Retreat");
            else
                pilot->press(platform::Key::back);
        }
    }
    void learnOn() {
        always = [this] {
            goOn();
            if (seesCity() && root().windowLayer().hasWindows() && !whatTheScreenAsksFor())
                pilot->press(platform::Key::back);
        };
        // One step beyond the present one is enough; the lessons need not be finished.
        const int reached = step();
        learn([&] { return isOver() || step() > reached; });
    }

private:
    // Hands the game a message that the server has not sent, so the server's own state does not
    // change with it.
    template <wire::Message Message>
    void hear(Message message) {
        message.resultCode = wire::ResultCodes::RESULT_SUCCESS;
        get<GameServerConnection>().deliver(wire::inEnvelope(message));
    }
    void reachLevel() {
        const int level = get<UserInfo>().level + 1;
        hear(wire::UserLevelIncreasedEventNotification{
            .newLevel = level, .requiredXpAmountBetweenLevels = Experience::neededAt(level)});
    }
    void winTitle() { hear(wire::TitleUpEventNotification{.newTitleId = get<UserInfo>().titleId + 1}); }
    void endWork() {
        // Cleared first, as an earlier work may have set it. The wait takes at most 200 times
        // 0.05, or 10 seconds, and is no failure if no work ends.
        hasWorkEnded_ = false;
        for (int i = 0; i < 200 && !hasWorkEnded_; ++i) pilot->play(0.05);
    }
    void loseABattle() {
        wire::BattleReport report;
        report.defenderId = std::stoll(account());
        report.battleScoreInfo.edit().fameDifference = -3;
        wire::GetBattleReportsResponseMessage news;
        news.battleReports = {report};
        hear(news);
    }
    void hearNo() { isRefused_ = true; }
    void loseTheLine() { relay.breakAll(); }

    GameModeType mode() { return get<GlobalInfo>().gameMode; }
    bool isAtHome() {
        return seesCity() && mode() == GameModeType::NORMAL && root().isAtRest() && isReached("settings");
    }
    bool isReached(const char* name) { return pilot->sees(name) && isReached(pilot->find(name)); }
    // A child of the button may be what is hit, so the hit need only lie inside it. A window in
    // front is hit instead and makes this false.
    static bool isReached(const velum::DisplayObject& part) {
        const velum::DisplayObject* hit = velum::theVelum().stage().hitTest(middleOf(part), true);
        return hit && hit->isInside(part);
    }
    static Point middleOf(const velum::DisplayObject& part) {
        const Rect place = part.bounds(nullptr);
        return {place.x + place.width / 2, place.y + place.height / 2};
    }
    static std::vector<Point> whatCanBeTapped() {
        std::vector<Point> all;
        if (!velum::hasVelum()) return all;
        // The visitor answers false for every part, so the search does not stop at the first
        // button.
        velum::theVelum().stage().find([&](velum::DisplayObject& part) {
            const bool isButton = dynamic_cast<velum::Button*>(&part) || dynamic_cast<GaugeButton*>(&part) ||
                                  dynamic_cast<BuildingSignView*>(&part);
            if (isButton && isReached(part)) all.push_back(middleOf(part));
            return false;
        });
        return all;
    }
    Point somePlace() {
        const std::vector<Point> buttons = whatCanBeTapped();
        // Without a button, and otherwise one time in three, a point anywhere in 1136 by 640 is
        // taken, so bare places are tapped too.
        if (buttons.empty() || chance.oneIn(3)) return {1.0 * chance.upTo(1136), 1.0 * chance.upTo(640)};
        return chance.oneOf(buttons);
    }
    // The second finger comes before the first one has gone.
    void tapWithBothHands(Point one, Point other) {
        using Phase = platform::Touch::Phase;
        const std::array places{velum::theVelum().toPixels(one), velum::theVelum().toPixels(other)};
        for (const Phase phase : {Phase::began, Phase::ended})
            for (const int finger : {0, 1}) {
                platform::theStage().injectFinger(finger, phase, places[static_cast<std::size_t>(finger)]);
                pilot->play(0.02);
            }
    }
    // They read what has happened, and come back if they have left.
    void goOn() {
        if (platform::shownAlert()) platform::pressAlertButton(0);
        // The flag is cleared before the restart, so that leaving again during it is noticed.
        if (std::exchange(hasLeft_, false)) startAgain();
    }

    int taps_ = 0;
    bool hasLeft_ = false, hasWorkEnded_ = false, isRefused_ = false;
};

const int first = setting("VARN_MONKEY_FIRST", 1);
// The end is exclusive: first 100 with 1500 evenings runs 100 to 1599.
INSTANTIATE_TEST_SUITE_P(Evening, Monkey, testing::Range(first, first + setting("VARN_MONKEY_EVENINGS", 25)));

}  // namespace

TEST_P(Monkey, findsNothingThatCannotMeet) {
    reachCity();
    if (!isOver()) {
        const auto end = pilot->clock.now() + chance.upTo(200'000);
        // Lessons go on for a random stretch of less than 200 seconds, so the events below can
        // fall in the midst of them.
        learn([&] { return isOver() || pilot->clock.now() > end; });
    }
    for (const Meeting& meeting : meetings()) {
        goSomewhere();
        meet(meeting);
        tapAbout(1.2);
    }
    reachCity();
    // Unfinished lessons must still lead on. Otherwise opening the settings shows that the game
    // still answers to taps.
    if (!isOver()) return learnOn();
    goHome();
    pilot->tap("settings");
    EXPECT_TRUE(pilot->find("Music").isVisible());
}
