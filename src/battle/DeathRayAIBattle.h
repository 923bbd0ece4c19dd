#pragma once

#include "battle/TurretAIBattle.h"

// The beam tower. It charges for a moment; then its beam goes from its middle through the target and on to
// the end of its range, and hits everybody along the way.
class DeathRayAIBattle : public TurretAIBattle {
private:
    void strike() override;
    void fire(const Point3& aim);
    void hit();
};
