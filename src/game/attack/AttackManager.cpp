#include "game/attack/AttackManager.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/Numbers.h"
#include "city/CoreManager.h"
#include "data/BuildingTypeInfo.h"
#include "data/SpecificInfo.h"
#include "data/StoreUtil.h"
#include "game/attack/AttackEvents.h"
#include "state/InterfaceEvents.h"

void AttackManager::reset() {
    scene->stopReplay();  // whoever still fights there belongs to the old one
    *attack = {};
}

void AttackManager::requestBattleStart() {
    scene->startBattle();
}

void AttackManager::endBattle(double remainingDurationToRest, const wire::BattleReport& report) {
    attack->stage = AttackInfo::Stage::booked;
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

int AttackManager::missingGold() const {
    return std::max(0, getNextAttackCost() - user->getPrimaryResourceAmount());
}

int AttackManager::endRestPrice() const {
    return StoreUtil::restRestoreCost(user->remainingDurationToRest) +
           StoreUtil::resourceToHardCurrency(missingGold());
}

double AttackManager::getStartingEnergyValue() const {
    const auto& hero = city->home.activeHero;
    const HeroTypeDIO* type = hero ? domain->getHero(hero->heroId) : nullptr;
    constexpr int stat = static_cast<int>(AbilitySpecificInfoType::STARTING_ENERGY_PER_LEVEL);
    return type ? type->startingEnergyPerLevel[hero->statLevels[stat]] : 0;
}

double AttackManager::remainingTime() const {
    const double end = attack->stage == AttackInfo::Stage::looking
                           ? attack->preBattleStartTime + domain->getPreBattleDuration()
                           : attack->battleStartTime + attack->battleDuration;
    return end - static_cast<double>(theClock().now());
}
