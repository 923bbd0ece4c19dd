#include "OwnCity.h"
#include "data/SpecificInfo.h"
#include "game/session/GameTick.h"
#include "game/session/GameTickTimer.h"
#include "platform/Loop.h"
#include "state/StateEvents.h"

class GameTick : public OwnCity {
protected:
    void tickAfter(double milliseconds) {
        clock.advance(static_cast<int>(milliseconds));
        std::make_shared<UpdateModelUponGameTickCommand>(context)->execute();
    }
};

TEST_F(GameTick, fillsMinesUpToTheirRoom) {
    get<GlobalInfo>().lastGameTickUpdateTime = clock.wallTime();
    const auto& mine =
        get<DomainInfo>().getBuilding(BuildingTypeInfo::RESOURCE_PRODUCER)->buildingSpecificInfo;
    const double perHour = mine[BuildingSpecificInfoType::PRODUCTION_AMOUNTS_PER_HOUR_PER_LEVEL][1];
    const double room = mine[BuildingSpecificInfoType::PRODUCER_STORAGE_CAPACITIES_PER_LEVEL][1];
    ASSERT_GT(perHour, 0);
    tickAfter(1000);
    EXPECT_DOUBLE_EQ(*at(2).unharvestedResource, perHour / 3600);
    tickAfter(3600'000 * (room / perHour + 1));  // the machine slept
    EXPECT_EQ(*at(2).unharvestedResource, room);
    at(2).level = 0;
    at(2).unharvestedResource = 0;
    tickAfter(1000);
    EXPECT_EQ(*at(2).unharvestedResource, 0) << "a mine that is still being built";
}

TEST_F(GameTick, doesNotMakeUpForBattles) {
    get<GlobalInfo>().lastGameTickUpdateTime = clock.wallTime();
    get<UserInfo>().remainingDurationToRest = 5000;
    get<GlobalInfo>().gameMode = GameModeType::BATTLE;
    tickAfter(3000);
    EXPECT_EQ(get<UserInfo>().remainingDurationToRest, 5000);
    get<GlobalInfo>().gameMode = GameModeType::NORMAL;
    tickAfter(4000);
    EXPECT_EQ(get<UserInfo>().remainingDurationToRest, 1000);
    tickAfter(4000);
    EXPECT_EQ(get<UserInfo>().remainingDurationToRest, 0);
}

TEST_F(GameTick, comesASecondAfterTheLastStart) {
    int ticks = 0;
    const Connection counting = get<EventBus>().listen(GameTickEvent::TICK, [&](const GameTickEvent& event) {
        ++ticks;
        EXPECT_EQ(event.timeDifferenceFromServer, 7);
    });
    GameTickTimer& timer = get<GameTickTimer>();
    const auto pass = [&](int milliseconds) {
        clock.advance(milliseconds);
        platform::theLoop().turn();
    };
    timer.start();
    pass(1500);
    EXPECT_EQ(ticks, 0) << "nobody has configured it";
    timer.configure(7);
    timer.start();
    pass(700);
    std::make_shared<StartGameTickTimerCommand>(context)->execute();
    pass(700);
    EXPECT_EQ(ticks, 0);
    pass(300);
    EXPECT_EQ(ticks, 1);
    timer.stop();
    pass(2000);
    EXPECT_EQ(ticks, 1);
}
