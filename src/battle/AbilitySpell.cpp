/*
 * Gives concrete spells what they share: values by trained level, the defender near the tapped
 * point, and the way to sign off at the battle's spell controller.
 */
#include "battle/AbilitySpell.h"

#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "battle/BattleSpellController.h"
#include "city/CanvasGameRoot.h"
#include "data/DomainInfo.h"
#include "state/CityInfo.h"

double AbilitySpell::value(AbilitySpecificInfoType kind) const {
    const auto trained = battle.root().cityInfo->home.getSpellInfoByTypeId(id);
    const int level = trained ? trained->statLevels[static_cast<int>(kind)] : 0;
    return battle.root().domainInfo->getSpell(id)->specificInfo[kind][level];
}

std::shared_ptr<Combatant> AbilitySpell::tappedDefender() const {
    // Only the nearest combatant of the host's side is considered; a distance of exactly 2 is
    // already too far.
    const CombatantDistance nearest = battle.bfc->getNearestCombatantByCoordinate(at, SIDE_HOST);
    return nearest.distance < 2 ? nearest.combatant : nullptr;
}

void AbilitySpell::finish() {
    battle.bsc->removeAbilitySpell(*this);
}
