#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/Geometry.h"

class AbilitySpell;
class BattleManager;
class Combatant;
class GameSprite;

// Carries out what the player casts. Abilities are the hero's own matter: see HeroAI::useAbility().
class BattleSpellController {
public:
    explicit BattleSpellController(BattleManager& battle) : battle_(battle) {}

    // False if nothing came of it: then it costs nothing.
    bool deploySpell(int id, Point at);
    bool deployAbility(int id, Point at);
    // What works by itself goes with the hero from his first step. Nothing happens for anything else.
    void accompany(GameSprite& hero, int id) const;
    // Whether it is cast or accompanies.
    static bool isKnown(int spellId);

    // A circle on the ground that shrinks until something strikes there. The second one goes with somebody.
    std::shared_ptr<GameSprite> showTargetCircle(Point at, std::uint32_t color = aim, double hitRadius = 7,
                                                 int frames = 90) const;
    static std::shared_ptr<GameSprite> showTargetCircleCombatant(const Combatant& victim,
                                                                 std::uint32_t color = aim,
                                                                 double hitRadius = 7, int frames = 90);
    static constexpr std::uint32_t aim = 0x80E0EB;

    void removeAbilitySpell(AbilitySpell& spell);  // its work is done
    void removeSpells();                           // the battle is over

private:
    BattleManager& battle_;
    std::vector<std::shared_ptr<AbilitySpell>> spellHolder_;  // cast, and not yet done
};
