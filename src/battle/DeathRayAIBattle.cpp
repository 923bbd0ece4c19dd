#include "battle/DeathRayAIBattle.h"

#include <cmath>

#include "battle/DeathRayAnimation.h"
#include "battle/Effects.h"
#include "city/SoundPlayer.h"

namespace {

constexpr Effect CHARGE{"powerup", 0, 4, 5, 3};

double dot(Point a, Point b) {
    return a.x * b.x + a.y * b.y;
}

}  // namespace

// Once it charges, neither a stun nor the fall of the tower stops the beam.
void DeathRayAIBattle::strike() {
    const Point3 aim = *target->positionMiddleIsoPoint;
    const auto charge = CHARGE.play(*sprite(), {0, -12, 20}, [tower = hold(this), aim] { tower->fire(aim); });
    scene().soundManager->play(SceneSound::BEAM_FIRE, charge.get());
}

void DeathRayAIBattle::fire(const Point3& aim) {
    sprite()->install<DeathRayAnimation>(middle(), aim);
    hit();
}

void DeathRayAIBattle::hit() {
    if (!target || target->isDestroyed()) return;
    constexpr double thicknessLimit = 1;  // tiles, to each side
    const Point ray = *target->positionMiddleIsoPoint - middle();
    Roster victims = ownerCombatant->targetCombatants();
    std::erase_if(victims, [&](const std::shared_ptr<Combatant>& each) {
        const double share = dot(*each->positionMiddleIsoPoint - middle(), ray) / dot(ray, ray);
        const Point foot = ray * share;  // the point of the ray that is nearest to it
        const bool isInTheWay = share > 0 &&
                                std::sqrt(dot(foot, foot)) < ownerCombatant->range + each->halfBaseSize &&
                                each->distanceFrom(middle() + foot) < thicknessLimit;
        return !isInTheWay;
    });
    hitAll(victims, ownerCombatant->attackPoints.value());
}
