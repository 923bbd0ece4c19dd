#pragma once

#include <memory>

#include "battle/AbilitySpell.h"

class Combatant;
class GameSprite;

// Lightning after which a defender fights for the attacker for a while.
class Possess : public AbilitySpell {
public:
    using AbilitySpell::AbilitySpell;
    bool apply() override;
    void destroy() override;

private:
    void strike();

    std::shared_ptr<Combatant> target_;
    std::shared_ptr<GameSprite> lightning_, targetCircle_;
};
