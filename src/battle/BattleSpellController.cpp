#include "battle/BattleSpellController.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "battle/Heal.h"
#include "battle/HeroAI.h"

namespace {

template <class Spell>
std::shared_ptr<AbilitySpell> cast(BattleManager& battle, int id, Point at) {
    return std::make_shared<Spell>(battle, id, at);
}
struct Row {
    int id;
    std::shared_ptr<AbilitySpell> (*cast)(BattleManager& battle, int id, Point at);
};
constexpr Row spells[] = {
    {SpellTypeInfo::HEAL, cast<Heal>},
};

}  // namespace

bool BattleSpellController::deploySpell(int id, Point at) {
    const auto row =
        std::find_if(std::begin(spells), std::end(spells), [&](const Row& r) { return r.id == id; });
    if (row == std::end(spells)) return false;
    const std::shared_ptr<AbilitySpell> spell = row->cast(battle_, id, at);
    spellHolder_.push_back(spell);
    if (spell->apply()) return true;
    removeAbilitySpell(*spell);
    return false;
}

bool BattleSpellController::deployAbility(int id, Point at) {
    const std::shared_ptr<GameSprite>& hero = battle_.bec->attackingHero;
    HeroAI* mind = hero ? hero->get<HeroAI>() : nullptr;
    return mind && mind->useAbility(id, at);
}

void BattleSpellController::removeAbilitySpell(AbilitySpell& spell) {
    const auto held = std::find_if(spellHolder_.begin(), spellHolder_.end(),
                                   [&](const auto& other) { return other.get() == &spell; });
    if (held == spellHolder_.end()) return;
    const std::shared_ptr<AbilitySpell> over = *held;
    spellHolder_.erase(held);
    over->destroy();
    bury(over);  // it may be its own caller
}

void BattleSpellController::removeSpells() {
    for (const auto& spell : std::exchange(spellHolder_, {})) spell->destroy();
}
