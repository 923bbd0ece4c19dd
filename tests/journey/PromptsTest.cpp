/*
 * Checks windows that ask the player something before a battle starts or ends, and the tools that
 * a developer's device shows. The tests open the prompts through the event bus, tap the answers
 * and look at the events that come out. Some use an event type that no command hears, so that a
 * request can be counted without a battle beginning; others let a real battle start.
 */
#include "data/StoreUtil.h"
#include "game/account/LoginAs.h"
#include "game/attack/AttackPrompts.h"
#include "game/buildings/HomeBuildingManager.h"
#include "game/hud/CombatantSpriteView.h"
#include "journey/HomeCity.h"
#include "platform/NativeStage.h"
#include "services/Environment.h"
#include "services/StartUpEvents.h"
#include "state/StateEvents.h"

namespace {

constexpr EventType<RequestTargetEvent> justAsked{"justAsked"};  // no command hears it

// The prompts over a real city, on both shapes of screen. Nobody carries out what is asked for here.
class AttackPrompt : public HomeCity, public testing::WithParamInterface<Pilot::Options> {
protected:
    AttackPrompt() : HomeCity({.screen = GetParam()}) {
        pilot->waitFor([&] { return seesCity(); });
        pilot->play(3);
        requests += get<EventBus>().listen(
            justAsked, [this](const RequestTargetEvent& event) { asked.push_back(event); });
    }
    // The hero has rested so far, 0 to 1.
    void open(double rested, const EventType<RequestTargetEvent>& type = justAsked) {
        // The rest is given in seconds and kept in milliseconds: with a whole rest of 600 seconds,
        // 0.1 leaves 540,000 to go.
        const double wholeRest = get<HomeBuildingManager>().getHeroRestDuration() * 1000;
        get<UserInfo>().remainingDurationToRest = wholeRest * (1 - rested);
        showWindow<RequestTargetPromptWindowParams>(get<EventBus>(), type);
        pilot->play(0.5);
    }
    Connections requests;
    std::vector<RequestTargetEvent> asked;
};
// Each screen's width names its test, so no two may share one.
INSTANTIATE_TEST_SUITE_P(Screens, AttackPrompt,
                         testing::Values(Pilot::Options{852, 639}, Pilot::Options{1136, 640}),
                         [](const auto& screen) { return std::to_string(screen.param.width); });

struct DevelopersDevice {
    DevelopersDevice() { theEnvironment().isDeveloper = true; }
    ~DevelopersDevice() { theEnvironment().isDeveloper = false; }
};
// The order of the bases matters: the flag is set before HomeCity starts the game and taken back
// after HomeCity is gone.
class DeveloperAtTheStart : private DevelopersDevice, public HomeCity {};

}  // namespace

TEST_P(AttackPrompt, warnsOfAShortBattleAndSellsTheRest) {
    open(0.1);
    pilot->save("attack-prompt-" + std::to_string(GetParam().width));
    pilot->tap("Attack");
    pilot->play(0.5);
    // The request has gone out, yet the prompt stays, because nothing carried it out.
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_TRUE(pilot->sees("fillSupply")) << "there is still time to think better of it";

    pilot->press(platform::Key::back);
    pilot->play(0.5);

    open(1);
    pilot->tap("Attack");
    pilot->play(0.5);
    // The list was not emptied, so this is the second request in all.
    EXPECT_EQ(asked.size(), 2u);
    EXPECT_FALSE(pilot->sees("fillSupply"));

    // Whoever pays for the rest need not ask again.
    open(0.1, RequestTargetEvent::PVP);
    pilot->tap("fillSupply");
    pilot->play(0.5);
    // The button is found by its price, which is worked out from the rest that remains at this
    // moment. This time the event is the real PVP one, so a battle does begin.
    pilot->tap(std::to_string(StoreUtil::restRestoreCost(get<UserInfo>().remainingDurationToRest)));
    pilot->waitFor([&] { return get<GlobalInfo>().gameMode == GameModeType::BATTLE; });
    EXPECT_FALSE(pilot->sees("fillSupply"));
}

TEST_F(HomeCity, asksWhetherToLeaveABattle) {
    pilot->waitFor([&] { return seesCity(); });
    get<EventBus>().dispatch(RequestTargetEvent::NPC);
    pilot->waitFor([&] { return get<GlobalInfo>().gameMode == GameModeType::BATTLE; }, 0.5);
    std::vector<LeaveBattleEvent> left;
    const auto leaving = get<EventBus>().listen(LeaveBattleEvent::END_BATTLE,
                                                [&](const LeaveBattleEvent& e) { left.push_back(e); });
    // Both answers are given in turn, and one event at the end shows that "Fight on" sends none.
    // The event has to bring back the numbers that the prompt was given.
    for (const char* answer : {"Fight on", "Retreat"}) {
        get<EventBus>().dispatch(WindowEvent::SHOW,
                                 {leaveBattlePrompt({.damagePercent = 0.4, .remDurInSecs = 77}, true)});
        pilot->play(0.5);
        pilot->tap(answer);
        pilot->play(0.5);
    }
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left[0].damagePercent, 0.4);
    EXPECT_EQ(left[0].remDurInSecs, 77);
}

TEST_F(DeveloperAtTheStart, choosesWhoPlays) {
    pilot->waitFor([&] { return pilot->sees("PLAY"); });
    EventBus& bus = get<EventBus>();
    auto& accounts = get<UserIdentificationManager>().loginAsUsers;
    // Nine users, 4711 to 4719, with short and long names in turn to fill the list.
    for (int i = 0; i < 9; ++i)
        accounts.push_back({{std::to_string(4711 + i), "a token"}, i % 2 ? "Anna" : "Somebody with a name"});
    bus.dispatch(UserIdentificationManagerEvent::DISPLAY_LOGIN_AS_USERS);
    pilot->play(0.5);
    pilot->save("developer");

    pilot->tap("gameId");
    // The letters are dropped, which leaves 123456789012, and the field stops at ten digits.
    pilot->type("12ab3456789012");
    EXPECT_TRUE(pilot->sees("1234567890"));
    pilot->tap("GO");
    pilot->waitFor([&] { return pilot->sees("NO USER"); });

    int logins = 0;
    const Connection login = bus.listen(WebAPIEvent::AUTHENTICATE, [&] { ++logins; });
    pilot->tap("PLAY");
    // The second tap comes before the login is through and must not start another.
    pilot->tap("PLAY");
    EXPECT_EQ(logins, 1);
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(1);
    EXPECT_FALSE(pilot->sees("PLAY"));
}

TEST_F(DeveloperAtTheStart, watchesWhoFights) {
    constexpr int adminKey = 123;
    pilot->tap("PLAY");
    pilot->waitFor([&] { return seesCity(); });
    get<EventBus>().dispatch(RequestTargetEvent::NPC);
    pilot->waitFor([&] { return get<GlobalInfo>().gameMode == GameModeType::BATTLE; });
    pilot->play(3);
    // Searches anew at each call, since the panel comes and goes with the key; a kept pointer
    // could outlive it. Null means that it is not shown.
    const auto panel = [] {
        return dynamic_cast<CombatantSpriteView*>(velum::theVelum().stage().find(
            [](auto& part) { return dynamic_cast<CombatantSpriteView*>(&part); }));
    };
    EXPECT_FALSE(panel());
    pilot->press(adminKey);
    pilot->tap(Point{300, 330});
    pilot->waitFor([&] { return panel()->host->text().find(" -") != std::string::npos; });
    pilot->save("fighters");
    EXPECT_TRUE(panel()->host->text().starts_with("HOST\n\n"));
    EXPECT_NE(panel()->guest->text().find(" Seeker\n"), std::string::npos);
    pilot->press(adminKey);
    EXPECT_FALSE(panel());
}
