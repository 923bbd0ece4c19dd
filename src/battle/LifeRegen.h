#pragma once

#include <cstdint>
#include <memory>

#include "city/Parts.h"

class Combatant;

// A hero in battle heals by himself, once a second. Of the attacking one the player hears each time.
class LifeRegen : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<LifeRegen> key{"LifeRegen"};

    void bind() override;
    void update() override;
    void destroy() override;

protected:
    void start() override;

private:
    void tell(double health);

    std::shared_ptr<Combatant> ownerCombatant_;
    std::int32_t nextRegen_ = 0;  // real time of the scene's clock
};
