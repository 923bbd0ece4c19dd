#pragma once

#include "battle/FallingSpell.h"

// A ball of fire that burns everything around it.
class Pyroblast : public FallingSpell {
public:
    using FallingSpell::FallingSpell;
    bool apply() override;

private:
    void land() override;
};
