#pragma once

#include <memory>

#include "base/Geometry.h"

class BattleManager;
class Combatant;
enum class AbilitySpecificInfoType;

// A spell from the moment it is cast until its work is done. To add one: derive from this, and give it a row
// in BattleSpellController.cpp.
class AbilitySpell {
public:
    AbilitySpell(BattleManager& fight, int spellId, Point where) : battle(fight), id(spellId), at(where) {}
    AbilitySpell(const AbilitySpell&) = delete;
    AbilitySpell& operator=(const AbilitySpell&) = delete;
    virtual ~AbilitySpell() = default;

    // False if there is nobody whom it could hit. Then it costs nothing.
    virtual bool apply() = 0;
    // It is over, or the battle is: what it still shows goes.
    virtual void destroy() {}

protected:
    // A value of this spell at the level that the player has trained; level 0 without any.
    double value(AbilitySpecificInfoType kind) const;
    // Whom the player has tapped, or almost.
    std::shared_ptr<Combatant> tappedDefender() const;
    // Its work is done.
    void finish();

    BattleManager& battle;
    const int id;
    const Point at;
};
