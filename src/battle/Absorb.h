#pragma once

#include "moraki/Component.h"

// The attacking hero draws energy from ruins, to the end of the battle.
class Absorb : public Attribute {
public:
    static constexpr ComponentKey<Absorb> key{"Absorb"};
    void config() override;
};
