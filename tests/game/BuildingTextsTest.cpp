#include "game/buildings/BuildingTexts.h"

#include "data/TypeIds.h"
#include "game/OwnCity.h"

TEST_F(OwnCity, tellsWhatTowersDoInASecond) {
    constexpr int level = 5;
    const TowerTypeDIO& mortar = *get<DomainInfo>().getTowerType(TowerTypeInfo::QUAKE);
    const TowerTypeDIO& curse = *get<DomainInfo>().getTowerType(TowerTypeInfo::VIPER);
    EXPECT_EQ(damagePerSecond(mortar, level),
              mortar.damagePerLevel[level] / mortar.attackPeriodPerLevel[level]);
    EXPECT_GT(curse.attackPeriodPerLevel[level], 1);
    EXPECT_EQ(damagePerSecond(curse, level), curse.damagePerLevel[level]) << "a curse hurts in each";
}
