/*
 * Gives towers their attack clock and their ways to choose victims. update() counts logical frames
 * down and calls decide(), where a derived class picks targets with the methods here and strikes.
 */
#include "battle/TowerAI.h"

#include "battle/BattleFieldController.h"
#include "battle/BuildingCombatant.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "moraki/FpsSync.h"

void TowerAI::bind() {
    BuildingAI::bind();
    ownerCombatant = owner()->get<BuildingCombatant>();
}

void TowerAI::config() {
    if (initialized) return;
    wait = periodInFrames();
    BuildingAI::config();
}

void TowerAI::update() {
    wait -= scene().sync().precise;
    if (wait > 0) return;
    // Added rather than set, to keep the rhythm: if 1 frame is left and 3 pass, wait is -2, and a
    // period of 60 leaves 58.
    wait += periodInFrames();
    decide();
}

double TowerAI::periodInFrames() const {
    return ownerCombatant->secondsOfAttack() * Root::FPS;
}

double TowerAI::value(BuildingSpecificInfoType kind) const {
    const BuildingData& tower = *ownerCombatant->data;
    return tower.info->towerType->specificInfo[kind][tower.level()];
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
        // Those already chosen are passed along to be left out, so each round finds the next best.
        // A count of 3 with two enemies in range yields two.
        auto next = BattleFieldController::getNearestOppositeCombatantByPriority(
            *ownerCombatant, {.range = ownerCombatant->range, .heedsFlight = true}, chosen);
        if (!next) break;
        chosen.push_back(std::move(next));
    }
    return chosen;
}

void TowerAI::hitAll(const Roster& victims, double damage) const {
    // Flight is checked again here, because the victims may have been gathered without regard to
    // it.
    for (std::size_t i = victims.size(); i-- > 0;)
        if (!victims[i]->isFlying || ownerCombatant->attacksFlying) victims[i]->applyHit(damage);
}
