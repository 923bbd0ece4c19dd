/*
 * Adds energy to the attacker's store for each building destroyed, through a handler on the
 * battle's signal.
 */
#include "battle/Absorb.h"

#include "battle/BattleManager.h"
#include "battle/BuildingCombatant.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "city/CanvasGameRoot.h"
#include "city/UnitData.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"

void Absorb::config() {
    // A second pass would add the handler again and double the gain.
    if (initialized) return;
    Attribute::config();
    BattleManager& battle = *BattleManager::of(scene());
    const double energy =
        scene()
            .domainInfo->getHeroAbility(HeroAbilityTypeInfo::ABSORB)
            ->specificInfo[AbilitySpecificInfoType::ENERGY_GAIN_FOR_DESTROYED_BUILDING_PER_LEVEL]
                          [owner()->get<UnitData>()->level];
    // The amount is fixed here, while the energy manager is looked up anew for each ruin.
    battle.buildingDestroyed.add(&battle, [&battle, energy](BuildingCombatant&) {
        battle.deployManager->energyManager->addEnergy(energy);
    });
}
