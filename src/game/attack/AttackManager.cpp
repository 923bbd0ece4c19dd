#include "game/attack/AttackManager.h"

#include "base/Numbers.h"
#include "data/TypeIds.h"

int AttackManager::getNextAttackCost() const {
    const BuildingTypeDIO* headquarters = domain->getBuilding(BuildingTypeInfo::CITY_CENTER);
    if (!headquarters) return 0;
    return toInt32(headquarters->buildingSpecificInfo[BuildingSpecificInfoType::NEXT_TARGET_COSTS_PER_LEVEL]
                                                     [user->hqLevel]);
}
