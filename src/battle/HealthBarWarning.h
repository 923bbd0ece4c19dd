#pragma once

#include <cstdint>
#include <deque>
#include <memory>

#include "city/Parts.h"

class Combatant;

// An attacker's health bar flashes for a moment whenever he is hit.
class HealthBarWarning : public ScenePart<Behavior> {
public:
    static constexpr ComponentKey<HealthBarWarning> key{"HealthBarWarning"};

    void add(Combatant& hit);
    void update() override;
    void destroy() override;

private:
    struct Warned {
        std::shared_ptr<Combatant> combatant;
        std::int32_t until;  // game time
    };
    std::deque<Warned> warned_;  // whose flash ends next comes first
};
