#pragma once

#include "battle/FallingSpell.h"

class Combatant;

// A ball of ice that freezes the defender whom the player has tapped.
class Cryoblast : public FallingSpell {
public:
    using FallingSpell::FallingSpell;
    bool apply() override;

private:
    void land() override;

    std::shared_ptr<Combatant> target_;
};
