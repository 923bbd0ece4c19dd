/*
 * Drives a player through the home city and checks when news of progress, such as a title, an
 * unlocked feature or a new level, comes on screen and when it holds back. Each test waits for the
 * city and plays on for a while, then brings in the news by editing state, by dispatching an event
 * or by delivering a message from the server. The outcome is read from the texts that can be seen
 * or from whether the root is celebrating.
 */
#include "base/i18n.h"
#include "game/news/BattleReportManager.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "game/session/EnterNameWindow.h"
#include "game/session/UserManager.h"
#include "journey/HomeCity.h"
#include "net/ServerConnection.h"
#include "platform/NativeStage.h"
#include "state/InterfaceEvents.h"
#include "state/UserInfo.h"
#include "wire/RankingMessages.h"

TEST_F(HomeCity, celebratesATitleAndThenWhatElseIsNew) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    UserInfo& user = get<UserInfo>();
    // The state as it is after a battle: 120 fame now, of which the report below tells 30, so 90
    // before it.
    user.titleId = 2;
    user.hasTitleUnlockAnimation = true;
    user.fame = 120;
    wire::BattleReport report;
    wire::BattleScoreInfo score;
    score.fameDifference = 30;
    report.battleScoreInfo = score;
    get<BattleReportManager>().addNewBattleReport(report);
    get<NewFeatureUnlockedManager>().addNewUnlockedFeature(
        {wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE, 2, {}});
    // Worked out before the celebration starts, so that both later taps go to the same spot,
    // whatever lies over it by then.
    const Point store = pilot->find("store").localToGlobal({30, 30});
    get<EventBus>().dispatch(TitleUnlockedLayerEvent::SHOW);
    pilot->play(0.3);
    pilot->tap(store);
    pilot->play(1);
    pilot->save("title");
    EXPECT_FALSE(pilot->sees("Troop Academy"))
        << "the tap has hurried the celebration, and done nothing else";
    EXPECT_TRUE(pilot->sees("A new title!"));
    pilot->tap(Point{568, 560});
    pilot->play(0.3);
    pilot->tap(store);
    pilot->play(3);
    EXPECT_FALSE(pilot->sees("Troop Academy")) << "the title was still on its way to its place";
    EXPECT_FALSE(pilot->sees("A new title!"));
    // The tower class queued above takes its turn once the title is gone, without another event:
    // the one SHOW leads through both.
    EXPECT_TRUE(pilot->sees("Mortar Tower"));

    // The back key goes on as a tap does.
    pilot->play(3);
    pilot->press(platform::Key::back);
    pilot->play(1);
    // The key has to close the announcement and stop there. If it went further, the question about
    // quitting would be seen.
    EXPECT_FALSE(pilot->sees("Mortar Tower") || pilot->sees("Do you want to quit the game?"));
}

TEST_F(HomeCity, keepsWhatIsNewUntilNothingIsInHand) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    const auto tower = firstOf(BuildingTypeInfo::TOWER),
               headquarters = firstOf(BuildingTypeInfo::CITY_CENTER);
    // Added to the start and to the target of a drag alike, so a building is moved by exactly the
    // distance between two places.
    constexpr Point onIt{0, 20};
    const Point from = placeOf(*tower) + onIt;
    const auto putDown = [&] {
        pilot->release();
        get<CoreManager>().unselectBuilding();
    };
    // Each case puts something into the player's hand and knows how to end that. The news sent in
    // between must wait, and must come out afterwards without being sent again.
    const struct {
        const char* what;
        std::function<void()> begin, end;
    } cases[] = {
        {"a name that is half typed",
         [&] {
             showWindow<EnterNameWindowParams>(get<EventBus>());
             pilot->play(0.5);
             pilot->type("Ad");
         },
         [&] { get<EventBus>().dispatch(WindowEvent::CLOSE_TOP_WINDOW); }},
        {"a building that is carried",
         [&] {
             pilot->tap(from);
             pilot->play(1);
             pilot->hold(from, from + Point{60, 30});
         },
         putDown},
        {"one that lies where it cannot stay",
         [&] {
             pilot->tap(from);
             pilot->play(1);
             pilot->drag(from, placeOf(*headquarters) + onIt);
         },
         putDown},
    };
    // All cases run in the same city, so each has to leave it as it was: the back key ends the
    // celebration before the next case begins.
    for (const auto& c : cases) {
        c.begin();
        wire::NewFeatureUnlockedEventNotification news;
        news.snapshot = wire::NewFeatureEventSnapshot{wire::NewFeatureType::TROOP_UNLOCKED_FEATURE, 102, {}};
        get<GameServerConnection>().deliver(wire::inEnvelope(news));
        // The same time is played before and after the end of the case. So the silence of the
        // first stretch is not just slowness: in the second the same time is enough.
        pilot->play(3);
        EXPECT_FALSE(root().isCelebrating()) << c.what;
        c.end();
        pilot->play(3);
        EXPECT_TRUE(root().isCelebrating()) << c.what;
        pilot->press(platform::Key::back);
        pilot->play(1);
    }
}

TEST_F(HomeCity, celebratesATitleThatWasWonWhileNobodyWasThere) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    get<GameServerConnection>().deliver(wire::inEnvelope(wire::TitleUpEventNotification{.newTitleId = 2}));
    get<UserManager>().requestUserStatus();
    pilot->play(3);
    EXPECT_FALSE(pilot->sees("A new title!")) << "what has earned it is not known yet";
    wire::BattleReport report;
    report.battleScoreInfo.edit().fameDifference = 3;
    // Only the report was lacking. Its difference in fame is what the title has been waiting for,
    // and setting it is enough to start the celebration.
    get<BattleReportManager>().setBattleReports({report});
    pilot->play(4.5);
    EXPECT_TRUE(pilot->sees("A new title!"));
}

TEST_F(HomeCity, tellsOfANewLevelWhenNothingCoversTheWords) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    get<GameServerConnection>().deliver(
        wire::inEnvelope(wire::UserLevelIncreasedEventNotification{.newLevel = 2}));
    get<NewFeatureUnlockedManager>().addNewUnlockedFeature(
        {wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE, 2, {}});
    // The level and the feature are both waiting now. The feature is shown first, and the words
    // about the level may come only when the back key has closed it.
    get<EventBus>().dispatch(NewFeatureUnlockedLayerEvent::CONSUME);
    const std::string words = i18n1("ui.mainframe.city.levelup", "2");
    pilot->play(5);
    EXPECT_TRUE(pilot->sees("Mortar Tower"));
    EXPECT_FALSE(pilot->sees(words));
    pilot->press(platform::Key::back);
    pilot->find(words, 8);
}

TEST_F(HomeCity, maySetOutWhileANewLevelIsStillCelebrated) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    get<GameServerConnection>().deliver(wire::inEnvelope(
        wire::UserLevelIncreasedEventNotification{.newLevel = 3}));  // the ring turns for each
    // Short on purpose: the celebration of the level has begun and is still running when the
    // player taps.
    pilot->play(0.3);
    pilot->tap("war");
    pilot->waitFor([&] { return get<GlobalInfo>().gameMode == GameModeType::BATTLE; });
    pilot->play(3);
    EXPECT_TRUE(pilot->sees("endBattle"));
}
