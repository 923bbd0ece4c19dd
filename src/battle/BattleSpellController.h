#pragma once

#include <memory>
#include <vector>

#include "base/Geometry.h"

class AbilitySpell;
class BattleManager;

// Carries out what the player casts. Abilities are the hero's own matter: see HeroAI::useAbility().
class BattleSpellController {
public:
    explicit BattleSpellController(BattleManager& battle) : battle_(battle) {}

    // False if nothing came of it: then it costs nothing.
    bool deploySpell(int id, Point at);
    bool deployAbility(int id, Point at);

    void removeAbilitySpell(AbilitySpell& spell);  // its work is done
    void removeSpells();                           // the battle is over

private:
    BattleManager& battle_;
    std::vector<std::shared_ptr<AbilitySpell>> spellHolder_;  // cast, and not yet done
};
