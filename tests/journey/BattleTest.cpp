#include "game/attack/AttackEvents.h"
#include "game/attack/BattleRequests.h"
#include "journey/HomeCity.h"
#include "state/AttackInfo.h"
#include "state/UserInfo.h"

// From the war button to a target, into the fight and home again, with the server in the same process.
TEST_F(HomeCity, isLeftForABattleAndFoundAgain) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    const auto mode = [&] { return get<GlobalInfo>().gameMode; };
    pilot->tap("war");
    pilot->waitFor([&] { return mode() == GameModeType::BATTLE; });
    pilot->play(3);
    pilot->save("target");
    const AttackInfo& attack = get<AttackInfo>();
    EXPECT_FALSE(attack.defenderId.empty());
    EXPECT_GT(attack.startingLootableResource, 0);

    pilot->tap(Point{300, 330});
    pilot->waitFor([&] { return attack.inBattle; });
    pilot->play(6);
    pilot->save("battle");
    get<EventBus>().dispatch(LeaveBattleEvent::END_BATTLE);
    pilot->waitFor([&] { return attack.battleEnded && !attack.inBattle; });
    pilot->play(5);
    pilot->save("result");
    EXPECT_GT(get<UserInfo>().remainingDurationToRest, 0) << "the hero has fought";

    pilot->tap(Point{568, 600});
    pilot->play(0.1);
    pilot->tap(Point{568, 600});
    pilot->waitFor([&] { return mode() == GameModeType::NORMAL; });
    pilot->play(3);
    pilot->save("home");
    EXPECT_TRUE(firstOf(BuildingTypeInfo::HALL_OF_HEROES));
}
