#include "battle/TowerAI.h"

#include "battle/BattleFieldController.h"
#include "moraki/FpsSync.h"
#include "moraki/Root.h"

void TowerAI::bind() {
    BuildingAI::bind();
    ownerCombatant = owner()->get<BuildingCombatant>();
}

double TowerAI::precise() const {
    return owner()->root()->sync().precise;
}

std::shared_ptr<Combatant> TowerAI::getTargetWithStandartMethod() const {
    return BattleFieldController::getNearestOppositeCombatantByPriority(
        *ownerCombatant, {.range = ownerCombatant->range, .heedsFlight = true});
}

std::shared_ptr<Combatant> TowerAI::getTargetWithMinRangeMethod(double minRange) const {
    return BattleFieldController::getNearestOppositeCombatantByPriority(
        *ownerCombatant, {.range = ownerCombatant->range, .minRange = minRange, .heedsFlight = true});
}

Roster TowerAI::getTargetsWithStandardMethod(int count) const {
    Roster chosen;
    while (static_cast<int>(chosen.size()) < count) {
        auto next = BattleFieldController::getNearestOppositeCombatantByPriority(
            *ownerCombatant, {.range = ownerCombatant->range, .heedsFlight = true}, chosen);
        if (!next) break;
        chosen.push_back(std::move(next));
    }
    return chosen;
}
