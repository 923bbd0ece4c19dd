#pragma once

#include "battle/Combatant.h"
#include "battle/StateEffect.h"

// What the headquarters has taught its hero, or kept from him: he strikes with a share of his strength.
class HeadQuartersDamageReduction : public StateEffect {
public:
    static constexpr ComponentKey<HeadQuartersDamageReduction> key{"HeadQuartersDamageReductionStateEffect"};
    explicit HeadQuartersDamageReduction(double factor) : factor_(factor) {}

private:
    void begin() override { combatant->attackPoints.apply(factor_); }
    void finish(bool) override {}

    const double factor_;
};
