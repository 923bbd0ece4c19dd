/*
 * Hides a trap, registers it to be told of units, and springs it on the first one that is near
 * enough and that minds() accepts. What happens then is up to strike() of the derived class.
 */
#include "battle/TrapAI.h"

#include "base/Numbers.h"
#include "battle/BattleManager.h"
#include "battle/BuildingCombatant.h"
#include "battle/Effects.h"
#include "battle/EnergyManager.h"
#include "battle/StunEffect.h"
#include "battle/UnitCombatant.h"
#include "city/SoundPlayer.h"

BattleFieldController& TrapAI::field() const {
    return *BattleManager::of(scene())->bfc;
}

void TrapAI::config() {
    if (initialized) return;
    BuildingAI::config();
    combatant().hide();
    field().registerListenerBuilding(*this);
}

ListenerBuilding::RangeData TrapAI::getTowerData() const {
    return {*combatant().positionMiddleIsoPoint, toInt32(combatant().range)};
}

void TrapAI::checkTarget(GameSprite& unit) {
    const BuildingCombatant& trap = combatant();
    // The trap's half size is taken off its range: range 5 and half size 1.5 trigger below 3.5.
    const bool isNear = trap.distanceFrom(*unit.position->point) < trap.range - trap.halfBaseSize;
    if (!isNear || !minds(*unit.get<UnitCombatant>())) return;
    strike(unit);
    // Deregistering ends the trap's work, so it strikes a single time.
    field().deregisterListenerBuilding(*this);

    buildingViewManager->show();
    Effect{"gethit_", 1, 7, 4, 3, color_}.play(scene(), Point3(*trap.positionMiddleIsoPoint, 1));
    scene().soundManager->play(SceneSound::TRAPS_EXPLODE, buildingViewManager->exampleSprite.get());
}

void StunTrapAI::strike(GameSprite&) {
    const BuildingCombatant& trap = combatant();
    // Victims are gathered by the splash range around the trap, not by the range that triggered
    // it. A stun of 1.5 seconds is passed on as 1500 milliseconds.
    for (const auto& victim : field().getAllCombatantEntitiesInRange(*trap.positionMiddleIsoPoint,
                                                                     trap.splashRange, trap.targetSide()))
        victim->stateEffectManager().addStateEffect(
            std::make_shared<StunEffect>(toInt32(trap.secondsOfStun * 1000)));
}

void EnergyTrapAI::strike(GameSprite& intruder) {
    // An intruder without energy loses nothing, yet the trap is spent all the same.
    if (EnergyManager* energy = intruder.get<EnergyManager>())
        energy->loseEnergy(combatant().attackPoints.value());
}
