#pragma once

#include "battle/TurretAIBattle.h"

// The mortar. Its ball flies high and bursts where its target stood; who comes too near is safe from it.
class QuakeTowerAIBattle : public TurretAIBattle {
public:
    void config() override;

private:
    std::shared_ptr<Combatant> chooseTarget() const override;
    void strike() override;
    void burst(const Point3& at) const;
};
