/*
 * Plugs the fighting parts into a scene: particles, the battle manager for a live fight or a
 * replay, a mind for each unit, and the components that make a sprite a combatant. The scene asks
 * for them through the BattleParts interface.
 */
#include "battle/ArmedBattleParts.h"

#include "battle/BattleManager.h"
#include "battle/BattleMinds.h"
#include "battle/Combatant.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "battle/LifeRegen.h"
#include "battle/ParticleManager.h"
#include "battle/StateEffect.h"
#include "battle/UnitCombatant.h"
#include "city/CanvasGameRoot.h"
#include "city/CityComponent.h"
#include "city/UnitData.h"
#include "data/DomainInfo.h"

void ArmedBattleParts::prepare(SceneOptions& options) {
    options.makeParticleManager = [] { return std::make_shared<ParticleManager>(); };
}

std::shared_ptr<BaseBattleManager> ArmedBattleParts::makeBattleManager(bool isReplay) {
    if (isReplay) return std::make_shared<ReplayBattleManager>();
    return std::make_shared<BattleManager>();
}

std::shared_ptr<BaseUnitAI> ArmedBattleParts::makeUnitAI(const UnitData& unit, Side side) {
    return BattleMinds::makeFor(unit.dio.id, side);
}

void ArmedBattleParts::arm(GameSprite& unit, UnitData& data, Side side) {
    const CanvasGameRoot& root = sceneOf(unit);
    const auto& combatant = unit.add<UnitCombatant>(data, side, *root.domainInfo);
    unit.add<StateEffectManager>();
    // Ordinary troops are complete here; the rest concerns heroes of either side.
    if (!combatant.isHero()) return;
    (side == SIDE_GUEST ? root.cityComponent()->hero : root.cityComponent()->defendingHero) = hold(&unit);
    // Only the attacker's hero carries an energy store, and the deploy manager spends from and
    // adds to this very one. It needs the BattleManager to exist already.
    if (side == SIDE_GUEST)
        BattleManager::of(root)->deployManager->energyManager = hold(&unit.add<EnergyManager>());
    unit.add<LifeRegen>();
}
