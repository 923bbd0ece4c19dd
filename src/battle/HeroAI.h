#pragma once

#include "battle/StandardAttackAI.h"

// What the heroes who fight have in common. Abilities that the player starts come in through useAbility().
class HeroAI : public StandardAttackAI {
public:
    // False if this hero cannot do that now: then it costs nothing.
    virtual bool useAbility(int abilityId, Point at) {
        static_cast<void>(abilityId), static_cast<void>(at);
        return false;
    }

protected:
    // An attacker goes for the defending hero first, if he is near.
    std::shared_ptr<Combatant> chooseTargetToAttack() override;
    // Where his hands are when he looks in that direction.
    Point3 launchPoint(double height) const;
};
