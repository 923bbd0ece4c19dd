#include "battle/HeroAI.h"

#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "city/CanvasGameRoot.h"

std::shared_ptr<Combatant> HeroAI::chooseTargetToAttack() {
    constexpr double nearSquare = 50;
    const std::shared_ptr<Combatant>& rival = BattleManager::of(*canvasRoot)->bec->defendingHeroCombatant;
    if (rival && !rival->died) {
        const Point way = *rival->positionMiddleIsoPoint - *ownerSprite->position->point;
        if (way.x * way.x + way.y * way.y < nearSquare) return rival;
    }
    return StandardAttackAI::chooseTargetToAttack();
}

Point3 HeroAI::launchPoint(double height) const {
    constexpr Point offsets[] = {{0.8, 1.1}, {1.3, 0.2},  {1, -0.3},   {0.5, -0.3},
                                 {0.1, 0},   {-0.3, 0.5}, {-0.1, 1.1}, {0.3, 1.2}};
    return Point3(*ownerSprite->position->point + offsets[animation->direction()], height);
}
