#pragma once

#include "city/Parts.h"

// The attacking hero draws energy from ruins, to the end of the battle.
class Absorb : public SpritePart<Attribute> {
public:
    static constexpr ComponentKey<Absorb> key{"Absorb"};
    void config() override;
};
