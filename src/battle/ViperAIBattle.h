#pragma once

#include "battle/TowerAI.h"
#include "battle/ViperCurse.h"

// The curse tower. Its crystal charges, and a curse flies to one attacker.
class ViperAIBattle : public TowerAI {
public:
    void config() override;

private:
    void decide() override;
    void throwCurse();
    void curse(const Combatant& victim) const;

    ViperCurse::Strength strength_;  // as at the start of the battle
    std::shared_ptr<Combatant> target_;
};
