#pragma once

#include <cstdint>

#include "city/Parts.h"

class Combatant;

// The attacking hero's energy, of which troops, spells and abilities are paid. It grows once a second; only
// then is it cut to a hundred.
class EnergyManager : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<EnergyManager> key{"EnergyManager"};

    void useEnergy(double cost) { setEnergy(energy - cost); }
    void addEnergy(double amount) { setEnergy(energy + amount); }
    void loseEnergy(double amount);

    double energy = 0;

    void bind() override;
    void config() override;
    void update() override;

private:
    void setEnergy(double amount);

    const Combatant* ownerCombatant_ = nullptr;
    std::int32_t nextRegen_ = 0;  // real time of the scene's clock
};
