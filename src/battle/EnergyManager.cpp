#include "battle/EnergyManager.h"

#include <algorithm>

#include "battle/Combatant.h"
#include "city/CanvasGameRoot.h"
#include "city/MorakiNotifier.h"
#include "city/UnitData.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "moraki/FpsSync.h"
#include "state/BattleEvents.h"

namespace {
constexpr std::int32_t period = 1000;
constexpr double most = 100;
}  // namespace

void EnergyManager::bind() {
    SpritePart::bind();
    ownerCombatant_ = owner()->get<Combatant>();
}

void EnergyManager::config() {
    if (initialized) return;
    Behavior::config();
    const UnitData& hero = *owner()->get<UnitData>();
    const int level = hero.statLevels[static_cast<int>(AbilitySpecificInfoType::STARTING_ENERGY_PER_LEVEL)];
    energy = scene().domainInfo->getHero(hero.dio.id)->startingEnergyPerLevel[level];
    nextRegen_ = scene().sync().lastRealTime + period;
}

void EnergyManager::update() {
    const std::int32_t now = scene().sync().lastRealTime;
    if (now <= nextRegen_) return;
    nextRegen_ = now + period;
    setEnergy(std::clamp(energy + ownerCombatant_->energyRegeneretion, 0.0, most));
}

void EnergyManager::loseEnergy(double amount) {
    setEnergy(std::max(energy - amount, 0.0));
}

// The deployment gate may still have it when the hero has gone.
void EnergyManager::setEnergy(double amount) {
    energy = amount;
    scene().notifier->notify(EnergyChangeEvent::ENERGY_UPDATED, {energy});
}
