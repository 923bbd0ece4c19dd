#pragma once

#include "battle/AbilitySpell.h"

// Heals everybody who fights for the attacker.
class Heal : public AbilitySpell {
public:
    using AbilitySpell::AbilitySpell;
    bool apply() override;
};
