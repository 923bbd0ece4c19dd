#include "Allocations.h"
#include "Battle.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"

// An army on its long way through a city that does not see it yet.
TEST(Battle, allocatesNothingWhileNobodyComesOrGoes) {
    Battle battle(Setting()
                      .build(BuildingTypeInfo::CITY_CENTER, -18, -18)
                      .buildTower(TowerTypeInfo::DEATH_RAY, -10, -18)
                      .buildTower(TowerTypeInfo::FLAMER, -18, -10)
                      .buildTower(TowerTypeInfo::QUORIN_COIL, -14, -12));
    battle.deploy(UnitType::SEEKER, {17, 17});
    for (int i = 0; i < 12; ++i) {
        battle.battle().deployManager->energyManager->energy = 100;
        ASSERT_TRUE(battle.deploy(UnitType::RANGER + i % 5, {17.5 - i, 17.5}));
    }
    battle.play(7);  // the citizens flee
    const int before = allocations;
    battle.play(4);
    EXPECT_EQ(allocations, before);
}
