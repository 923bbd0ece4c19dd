#pragma once

#include "battle/StandardAttackAI.h"

// A gun that stays where it was put down, and fires three balls at a time.
class HammerAI : public StandardAttackAI {
public:
    void update() override;

protected:
    void createActions() override;
    std::shared_ptr<Combatant> chooseTargetToAttack() override;
    bool moveToTarget() override { return false; }

private:
    void throwParticle();
    void throwBall();

    int particleCount_ = 0;  // of this volley
};
