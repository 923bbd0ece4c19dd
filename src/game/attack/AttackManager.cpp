#include "game/attack/AttackManager.h"

#include "base/Clock.h"
#include "base/Numbers.h"
#include "city/CoreManager.h"
#include "data/TypeIds.h"
#include "game/attack/AttackEvents.h"
#include "state/InterfaceEvents.h"

void AttackManager::reset() {
    *attack = {};
}

void AttackManager::requestBattleStart() {
    attack->battleStartWaiting = true;
    scene->startBattle();
}

void AttackManager::endBattle(double remainingDurationToRest, const wire::BattleReport& report) {
    attack->inBattle = false;
    attack->battleEnded = true;
    attack->defenderId.clear();
    user->remainingDurationToRest = remainingDurationToRest;
    bus->dispatch(VictoryScreenEvent::SHOW, {std::make_shared<wire::BattleReport>(report)});
    bus->dispatch(UINotificationEvent::HIDE_STATIC_INFO);
}

int AttackManager::getNextAttackCost() const {
    const BuildingTypeDIO* headquarters = domain->getBuilding(BuildingTypeInfo::CITY_CENTER);
    if (!headquarters) return 0;
    return toInt32(headquarters->buildingSpecificInfo[BuildingSpecificInfoType::NEXT_TARGET_COSTS_PER_LEVEL]
                                                     [user->hqLevel]);
}

double AttackManager::getStartingEnergyValue() const {
    const auto& hero = city->home.activeHero;
    const HeroTypeDIO* type = hero ? domain->getHero(hero->heroId) : nullptr;
    constexpr int stat = static_cast<int>(AbilitySpecificInfoType::STARTING_ENERGY_PER_LEVEL);
    return type ? type->startingEnergyPerLevel[hero->statLevels[stat]] : 0;
}

double AttackManager::remainingTime() const {
    const double end = attack->inBattle ? attack->battleStartTime + attack->battleDuration
                                        : attack->preBattleStartTime + domain->getPreBattleDuration();
    return end - static_cast<double>(theClock().now());
}
