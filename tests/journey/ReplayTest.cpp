/*
 * Shows recorded battles in the game and checks them frame by frame by their hashes, which are
 * kept by frame number. One fixture puts a relay between game and server, so that a test can read
 * or alter the record of a battle on its way to the game. The same altered record is fought again
 * without a screen, and both runs have to agree. Other tests damage the record, or let it come
 * when nobody waits for it any more, and expect the player to be at home as before. The last
 * compares a replay with the live battle that it came from.
 */
#include "base/NumberUtil.h"
#include "base/VarInt.h"
#include "base/i18n.h"
#include "battle/HeadlessBattle.h"
#include "data/DomainInfo.h"
#include "data/TypeIds.h"
#include "game/attack/AttackEvents.h"
#include "game/news/BattleReportManager.h"
#include "game/news/MarkerManager.h"
#include "journey/Hashes.h"
#include "journey/HomeCity.h"
#include "journey/Relay.h"
#include "moraki/FpsSync.h"
#include "net/ServerMessages.h"
#include "platform/NativeStage.h"
#include "services/StartUpEvents.h"
#include "state/AttackInfo.h"
#include "state/BattleEvents.h"
#include "state/InterfaceEvents.h"
#include "state/LoadBattle.h"
#include "state/UserInfo.h"
#include "ui/windows/WindowParams.h"
#include "wire/Disturbance.h"
#include "wire/LoginMessages.h"

namespace {

// Somebody has stormed the city while its owner was away.
class RaidedCity : public HomeCity {
protected:
    // The base needs only the relay's address, which is a static constant, as the relay itself is
    // a member and does not exist until the base is complete. Its doors need the ports of the
    // server, so they open here, before anything is waited for.
    RaidedCity() : HomeCity({.host = Relay::host}) {
        relay.open(server->webPort(), Relay::Traffic::web);
        relay.open(server->gamePort(), Relay::Traffic::game);
        // The relay does nothing on its own. Without this, every wait for the server would run
        // out.
        connections += platform::theLoop().onPoll([this] { relay.poll(); });
        // The test's own change comes before the detail is encoded again, so detail holds what the
        // game gets and not what the server has said. fightAgain relies on that.
        relay.change = [this](wire::GenericMessage& envelope) {
            if (*envelope.type != wire::GetBattleDetailResponseMessage::messageType) return;
            detail = wire::decode<wire::GetBattleDetailResponseMessage>(*envelope.data);
            if (change) change(detail);
            envelope.data = wire::encode(detail);
        };
        pilot->waitFor([&] { return seesCity(); });
        pilot->play(3);
        // That makes 200 days at most. The loop also ends without any report, which is why the
        // first test asserts that there is one.
        constexpr int patience = 50;  // neighbours come now and then
        for (int i = 0; i < patience && reports().empty(); ++i) goAwayForDays(4);
    }

    // The clock moves only after the run has been told to end and the server counts no players, so
    // that the days pass for an owner who is away. The milliseconds are computed as int: 4 days
    // are 345'600'000, and more than 24 days would overflow.
    void goAwayForDays(int days) {
        endRunBy([&] {
            get<EventBus>().dispatch(ApplicationEvent::RESTART);
            while (server->playerCount() > 0) relay.poll(), server->poll();
            pilot->clock.advance(days * 24 * 3'600'000);
        });
        pilot->waitFor([&] { return seesCity(); });
        pilot->play(4);
    }
    const std::vector<wire::BattleReport>& reports() { return get<BattleReportManager>().battleReports(); }
    GameModeType mode() { return get<GlobalInfo>().gameMode; }

    // Has to be called again after each replay that was shown, but not after one that was refused,
    // as the window stays open then.
    void openReports() {
        pilot->tap("inbox");
        pilot->tap("Battle reports");
        pilot->play(1);
    }

    Relay relay;
    // Called for each battle detail while the relay is polled. As long as it is empty, details
    // pass as they are.
    std::function<void(wire::GetBattleDetailResponseMessage&)> change;
    wire::GetBattleDetailResponseMessage detail;  // as it came over the line
};

// Fights the recorded battle without a screen and notes a hash under the number of each frame
// reported. Report and detail must be whole, since their optional parts are read unchecked.
BattleOutcome fightAgain(const DomainInfo& rules, const wire::BattleReport& report,
                         const wire::GetBattleDetailResponseMessage& detail, Hashes& hashes) {
    BattleSetting setting;
    loadDefender(setting.city, setting.attack, *detail.foreignCity, rules);
    // The attacker goes into home, although it is the watcher's own city that is attacked. So the
    // active hero of home is the attacker's during a replay.
    loadAttackingArmy(setting.city.home, *report.battleSetup, *detail.battleRelatedMilitarySnapshot);
    setRest(setting.attack, *report.battleSetup->attackerRestPercentage, rules);
    return HeadlessBattle::replay(
        rules, setting, *RecordedBattle::fromFragment(*detail.battleDetail, rules),
        [&](const BattleManager& battle) { hashes[battle.root().frameNum] = hashOf(battle); });
}

// As if it came from a device that had been on for days.
void putLater(wire::BattleFragment& record) {
    // Only the first step grows: 16 would become 1'000'000'016, and those after it are copied byte
    // for byte. The pack is written anew because the larger number can take more bytes than the
    // old one. A record without any pack makes at() throw.
    auto first = wire::decode<wire::BattleDeltaTimePack>(record.deltaTimes.at(0));
    ByteBuffer steps(*first.pack), later;
    generateVarint(later, parseVarint(steps) + 1'000'000'000);
    later.write(steps.read(steps.available()));
    first.pack = later.takeBytes();
    record.deltaTimes[0] = wire::encode(first);
}

}  // namespace

TEST_F(RaidedCity, showsItsOwnerWhatHasHappened) {
    ASSERT_FALSE(reports().empty());
    const wire::BattleReport report = reports().front();
    // Has to be asked before the reports are opened, since that marks them as read: the count is 0
    // further down.
    EXPECT_EQ(get<MarkerManager>().getUnreadBattleReportsCount(), 1);
    // A single star is enough for "stormed". If there was loot, the key gets an ending, as in
    // "ui.welcomeback.stormedatacost", and the sentence a second value.
    const std::string how =
        *report.battleScoreInfo->starGain > 0 ? "ui.welcomeback.stormed" : "ui.welcomeback.held";
    const double loot = *report.lootedResources.front().amount;  // nothing, if they found the stores empty
    pilot->play(2);
    pilot->save("raided");
    EXPECT_TRUE(pilot->sees(loot > 0 ? i18n2(how + "atacost", *report.opponentName, NumberUtil::format(loot))
                                     : i18n1(how, *report.opponentName)));
    openReports();
    pilot->save("reports");
    EXPECT_EQ(get<MarkerManager>().getUnreadBattleReportsCount(), 0);

    CanvasGameRoot& scene = *get<GameRootHolder>().gameRoot();
    // A reference to what is still being written: it fills while the replay runs and is read only
    // after its end.
    const Hashes& hashes = watch(scene);
    change = [](auto& its) { putLater(its.battleDetail.edit()); };
    // Holds back the answer to the replay button until the question about the city is on its way
    // as well. Both are then open at once, and the replay has to start all the same.
    serverListens = false;
    pilot->tap("replay");
    get<GlobalInfo>().watchAheadAtStatus += 60'000;  // so the city is asked for, too, but comes too late
    pilot->play(1.1);
    serverListens = true;
    pilot->waitFor([&] { return mode() == GameModeType::REPLAY; });
    pilot->play(2);
    pilot->save("replay");
    // Stays 1 if nothing is ever damaged, which gives a damage of 0 below.
    double left = 1;
    get<EventBus>().listen(CityHealthRatioChangedEvent::CHANGED, [&](auto& news) { left = news.ratio; });
    // The cast throws unless the replay's own sync is in place, so this has to come after the wait
    // for the mode. Faster play must not change any frame's hash.
    dynamic_cast<ReplayFpsSync&>(scene.sync()).speedUp = 10;
    pilot->waitFor([&] { return get<AttackInfo>().battleEnded(); }, 300);
    pilot->play(0.5);
    EXPECT_TRUE(pilot->sees("That was the whole battle."));
    pilot->save("replay-ends");

    Hashes expected;
    const BattleOutcome outcome = fightAgain(get<DomainInfo>(), report, detail, expected);
    expected.erase(std::prev(expected.end()));  // nobody sees the frame in which it ends
    // Without this, a battle of hardly any frames would pass the loop below with next to nothing
    // compared.
    ASSERT_GT(expected.size(), 100u);
    // at() throws if the screen has left out a frame. Frames that only the screen has seen are not
    // compared.
    for (const auto& [frame, hash] : expected) ASSERT_EQ(hashes.at(frame), hash) << "after frame " << frame;
    // It is a fraction in spite of its name: with a quarter of the health left, both sides are
    // 0.75.
    EXPECT_FLOAT_EQ(static_cast<float>(1 - left), *report.damagePercent);
    EXPECT_FLOAT_EQ(static_cast<float>(outcome.result.damagePercent), *report.damagePercent);
    EXPECT_EQ(get<AttackInfo>().earnedStars, *report.battleScoreInfo->starGain);

    // The way home takes a moment.
    pilot->play(2);
    // The second press comes only if the first has not led home. At home, the same key would ask
    // whether to quit.
    for (int i = 0; i < 2 && mode() == GameModeType::REPLAY; ++i) pilot->press(platform::Key::back);
    EXPECT_FALSE(pilot->sees("Do you want to quit the game?")) << "the second press was one too many";
    pilot->waitFor([&] { return mode() == GameModeType::NORMAL; });
    pilot->play(2);
    EXPECT_FALSE(pilot->sees("That was the whole battle."));
    pilot->save("home-again");

    // A record that breaks off ends in the same way. In a battle of the lessons the hero is lent all there
    // is.
    change = [](auto& its) { its.battleDetail.edit().deltaTimes.resize(1); };
    // Makes this very report the battle of the lessons, so the hero below has the highest levels
    // instead of those on record.
    get<UserInfo>().userSettings.clientMiscData.tutorialMisc.edit().firstBattleDetailId =
        report.battleDetailId;
    openReports();
    pilot->tap("replay");
    pilot->waitFor([&] { return mode() == GameModeType::REPLAY; });
    const HeroInfo& hero = *get<CityInfo>().home.activeHero;
    EXPECT_EQ(hero.level, get<DomainInfo>().getBuilding(BuildingTypeInfo::HALL_OF_HEROES)->maxLevel);
    for (const auto& [stat, level] : hero.statLevels.all())
        EXPECT_EQ(level, get<DomainInfo>().getHeroStat(stat)->maxLevel);
    pilot->waitFor([&] { return pilot->sees("That was the whole battle."); });
    // The end of the record does not lead home by itself. That takes the key.
    EXPECT_EQ(mode(), GameModeType::REPLAY);
    pilot->press(platform::Key::back);
    pilot->waitFor([&] { return mode() == GameModeType::NORMAL; });
}

// Each case spoils one thing in an otherwise good answer. The game has to say so, stay at home,
// keep its own hero and let the button be tapped again.
TEST_F(RaidedCity, staysAsItIsWhenItsStoryIsDamaged) {
    using Detail = wire::GetBattleDetailResponseMessage;
    // Adds to a good record, so that everything before the bad deployment could still be played.
    const auto deploy = [](Detail& its, int who, float x) {
        wire::DeploymentMessage deployment;
        deployment.deployType = who;
        deployment.x = x;
        its.battleDetail.edit().deploys.push_back(wire::encode(deployment));
    };
    constexpr const char* other = "That didn't work. Please try again.";
    constexpr const char* forgotten = "The story of this battle has been forgotten.";
    const struct {
        const char* what;
        std::function<void(Detail&)> damage;
        const char* sentence = other;
    } cases[] = {
        {"refused", [](auto& its) { its.resultCode = wire::ResultCodes::BATTLE_DETAIL_NOT_FOUND; },
         forgotten},
        {"of a battle that nobody has heard of", [](auto& its) { its.battleDetailId = 1; }},
        {"no record", [](auto& its) { its.battleDetail.reset(); }},
        {"no city", [](auto& its) { its.foreignCity.reset(); }},
        {"no headquarters",
         [](auto& its) { its.foreignCity.edit().constructions.edit().mainBuilding.reset(); }},
        {"no army", [](auto& its) { its.battleRelatedMilitarySnapshot.reset(); }},
        {"a hero without a level",
         [](auto& its) { its.battleRelatedMilitarySnapshot.edit().heroLevel.reset(); }},
        {"half a deployment", [](auto& its) { its.battleDetail.edit().deploys.push_back({8}); }},
        {"an unknown fighter", [&](auto& its) { deploy(its, 999, 0); }},
        {"a fighter nowhere", [&](auto& its) { deploy(its, UnitType::GRUNT, NAN); }},
        {"a frame of many hours",
         [](auto& its) {
             const wire::BattleDeltaTimePack pack{.index = 99, .pack = Bytes{0xFF, 0xFF, 0xFF, 0x7F}};
             its.battleDetail.edit().deltaTimes.push_back(wire::encode(pack));
         }},
    };
    // A copy, because the hero in CityInfo is what a half-loaded battle might replace.
    const HeroInfo hero = *get<CityInfo>().home.activeHero;
    std::string said;
    bool asksForCity = false;
    get<ServerMessages>().sent.add([&](const wire::MessageClass& question) {
        asksForCity = asksForCity || &question == &wire::UserStatusMessage::messageClass;
    });
    get<EventBus>().listen(UINotificationEvent::SHOW_WARNING, [&](auto& warning) { said = warning.message; });
    openReports();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // Runs while the answer passes the relay, which is the moment at which the button must
        // still be locked.
        change = [&](Detail& its) {
            EXPECT_FALSE(canBeTapped("replay")) << "it waits for this answer";
            c.damage(its);
        };
        pilot->tap("replay");
        // Either end will do for the wait. A replay that starts by mistake then fails at once in
        // the next line, instead of after a long wait for the button.
        pilot->waitFor([&] { return mode() != GameModeType::NORMAL || canBeTapped("replay"); });
        ASSERT_EQ(mode(), GameModeType::NORMAL);
        EXPECT_EQ(said, c.sentence);
        EXPECT_EQ(get<CityInfo>().home.activeHero->heroId, hero.heroId);
        EXPECT_EQ(get<CityInfo>().home.activeHero->level, hero.level);
        // Whoever has been sent a record counts as away, and hears no more of the works at home.
        pilot->play(1.1);
        // Only the refusal brings no record, so only there is no need to report back. The exchange
        // also clears the flag for the next case.
        EXPECT_EQ(std::exchange(asksForCity, false), c.sentence != forgotten);
        // Otherwise a case that says nothing would pass with the sentence of the one before.
        said.clear();
    }

    // Some of these can be shown, in their way.
    Disturbance wild(1);
    // The damage is done to the encoded bytes. What can still be read of them is encoded again by
    // the relay and reaches the game as a well-formed message.
    change = [&](Detail& its) {
        its = wire::decode<Detail>(wild.disturbed(its.messageClass, wire::encode(its), 60));
    };
    // Whether a round is shown or refused does not matter, as long as the game always gets back to
    // a state in which the button works.
    for (int round = 0; round < 15; ++round) {
        pilot->tap("replay");
        pilot->waitFor([&] { return mode() != GameModeType::NORMAL || canBeTapped("replay"); });
        if (mode() == GameModeType::NORMAL) continue;
        pilot->play(2);
        get<EventBus>().dispatch(ReplayEndEvent::ENDED);
        pilot->waitFor([&] { return mode() == GameModeType::NORMAL; });
        openReports();
    }
}

// The answer is held back until the window is closed and a tower is in the player's hand. It must
// neither start a replay nor disturb the placing. The question that tells the server of the
// player's return waits until the tower is let go.
TEST_F(RaidedCity, tellsNothingToWhoeverHasStoppedWaiting) {
    bool asksForCity = false;
    connections += get<ServerMessages>().sent.add([&](const wire::MessageClass& question) {
        asksForCity = asksForCity || &question == &wire::UserStatusMessage::messageClass;
    });
    openReports();
    serverListens = false;
    pilot->tap("replay");
    pilot->play(1);
    pilot->tap("WindowCloseButton");
    pilot->play(1);
    const Point tower = placeOf(*firstOf(BuildingTypeInfo::TOWER)) + Point{0, 20};
    pilot->tap(tower);
    pilot->play(1);
    // The finger stays down until release() below, so the tower is still being moved when the
    // answer comes.
    pilot->hold(tower, tower + Point{60, 30});
    serverListens = true;
    // The relay's hook fills detail, so an id other than 0 shows that the answer has come through.
    pilot->waitFor([&] { return *detail.battleDetailId != 0; });
    pilot->play(3);
    EXPECT_EQ(mode(), GameModeType::NORMAL);
    EXPECT_TRUE(get<CoreManager>().isPlacing()) << "it is still in the hand";
    EXPECT_FALSE(asksForCity) << "the answer would take it away";
    pilot->release();
    get<CoreManager>().unselectBuilding();
    pilot->play(1.1);
    EXPECT_TRUE(asksForCity) << "the server takes them for away";
}

// Its owner attacks a computer-run city. That is shown again here as if somebody else had done it, since only
// defences are offered.
TEST_F(HomeCity, showsABattleAsItWasOnTheScreen) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    const auto mode = [&] { return get<GlobalInfo>().gameMode; };
    const Hashes& hashes = watch(*get<GameRootHolder>().gameRoot());
    BattleReportManager& reports = get<BattleReportManager>();

    pilot->tap("war");
    pilot->waitFor([&] { return mode() == GameModeType::BATTLE; });
    pilot->play(3);
    pilot->tap(Point{300, 330});
    pilot->play(40);
    get<EventBus>().dispatch(LeaveBattleEvent::END_BATTLE);
    // A copy, since the reference goes on following the scene, and the replay counts its frames
    // with the same numbers.
    Hashes live = hashes;
    live.erase(live.begin());  // the tap came before it, a recorded one comes right after it
    pilot->waitFor([&] { return !reports.battleReports().empty(); });
    pilot->play(1);
    pilot->tap(Point{568, 600});  // to the end of the celebration
    pilot->play(1.5);
    pilot->tap(Point{568, 600});
    pilot->waitFor([&] { return mode() == GameModeType::NORMAL; });
    pilot->play(2);

    get<EventBus>().dispatch(WindowCloseEvent::CLOSE_ALL);  // who has fought is asked for a name

    EXPECT_EQ(get<MarkerManager>().getUnreadBattleReportsCount(), 0) << "they were there";
    pilot->tap("inbox");
    pilot->tap("Battle reports");
    pilot->play(1);
    pilot->save("own-report");
    wire::BattleReport report = reports.battleReports().front();
    EXPECT_TRUE(pilot->sees(i18n("ui.fakepvp.name." + std::to_string(*report.defenderId))));
    EXPECT_FALSE(pilot->sees("replay"));
    // Changes a copy of the report and hands it back as the whole list. With another attacker it
    // counts as a defence, and the button appears that was missing above.
    report.attackerId = 999;
    reports.setBattleReports({report});
    pilot->tap("replay");
    pilot->waitFor([&] { return mode() == GameModeType::REPLAY; });
    // This replay runs at its normal speed, so it needs more time than a wait has by default.
    pilot->waitFor([&] { return pilot->sees("That was the whole battle."); }, 60);
    pilot->press(platform::Key::back);
    pilot->waitFor([&] { return mode() == GameModeType::NORMAL; });
    // Makes sure that the comparison covers a long battle and not just its first moments.
    ASSERT_GT(live.size(), 2000u);
    for (const auto& [frame, hash] : live) ASSERT_EQ(hashes.at(frame), hash) << "after frame " << frame;
}
