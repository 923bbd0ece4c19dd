/*
 * Heals each wounded combatant of the guest side by the level's amount in one go, plays a single
 * sound for all of them and finishes at once.
 */
#include "battle/Heal.h"

#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "city/CanvasGameRoot.h"
#include "city/SoundPlayer.h"
#include "data/SpecificInfo.h"

bool Heal::apply() {
    const double life = value(AbilitySpecificInfoType::HEAL_PER_LEVEL);
    for (const auto& each : battle.bec->guestCombatants())
        if (each->healthPoint != each->maxHealthPoint) {
            each->heal(life);
            each->showHealing();
        }
    battle.root().soundManager->play(SceneSound::HEAL_EFFECT);
    finish();
    return true;
}
