/*
 * Turns type ids into magic through two tables: one builds the spells that are cast at a point,
 * the other adds components that go with a hero. A cast spell is held in spellHolder_ from just
 * before its apply() until removeAbilitySpell() or removeSpells() takes it out and destroys it.
 * Abilities are passed on to the HeroAI of the attacking hero. Target circles are not kept in any
 * list here: the end of their animation destroys them.
 */
#include "battle/BattleSpellController.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "battle/Absorb.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "battle/Blitz.h"
#include "battle/Cryoblast.h"
#include "battle/Effects.h"
#include "battle/Heal.h"
#include "battle/HeroAI.h"
#include "battle/Possess.h"
#include "battle/Pyroblast.h"
#include "city/ViewManager.h"
#include "data/DomainInfo.h"
#include "data/TypeIds.h"
#include "moraki/AnimationEffects.h"

namespace {

// Each instantiation builds another class but has the same signature, so plain function pointers
// to them fit into one table. A new spell needs a constructor that takes (battle, id, at) and a
// row below.
template <class Spell>
std::shared_ptr<AbilitySpell> cast(BattleManager& battle, int id, Point at) {
    return std::make_shared<Spell>(battle, id, at);
}
struct SpellRow {
    int id;
    std::shared_ptr<AbilitySpell> (*cast)(BattleManager& battle, int id, Point at);
};
constexpr SpellRow spells[] = {
    {SpellTypeInfo::HEAL, cast<Heal>},
    {SpellTypeInfo::PYROBLAST, cast<Pyroblast>},
    {SpellTypeInfo::CRYOBLAST, cast<Cryoblast>},
    {SpellTypeInfo::POSSESS, cast<Possess>},
};

template <class Companion>
void join(GameSprite& hero) {
    hero.add<Companion>().init();
}
struct CompanionRow {
    int id;
    void (*join)(GameSprite& hero);
};
constexpr CompanionRow companions[] = {
    {SpellTypeInfo::BLITZ, join<Blitz>},
    {HeroAbilityTypeInfo::ABSORB, join<Absorb>},
};

// Serves both tables, because both row types have an `id`. The size is deduced from the array, so
// a table can grow without a change here. An id without a row gives null, which callers must
// check.
template <class Row, std::size_t size>
const Row* rowOf(const Row (&rows)[size], int id) {
    const auto row = std::ranges::find(rows, id, &Row::id);
    return row == std::end(rows) ? nullptr : row;
}

// Shrinks the circle from `size` to nothing: with a size of 7 and 90 frames, the scale goes from 7
// to 0 in 90 frames. The callback captures a plain pointer, so it does not itself keep the sprite
// alive.
std::shared_ptr<GameSprite> shrink(std::shared_ptr<GameSprite> circle, std::uint32_t color, double size,
                                   int frames) {
    circle->filter->applyFilterRGB(color);
    Matrix before, after;
    before.scale(size, size);
    after.scale(0, 0);
    GameRoot::of(*circle).popAnimation->addTransformAnimation(*circle, before, after, frames,
                                                              [sprite = circle.get()] { sprite->destroy(); });
    return circle;
}

}  // namespace

bool BattleSpellController::deploySpell(int id, Point at) {
    const SpellRow* row = rowOf(spells, id);
    if (!row) return false;
    const std::shared_ptr<AbilitySpell> spell = row->cast(battle_, id, at);
    // Held before apply() runs, so that a spell which is done within apply() can already be found
    // by removeAbilitySpell(). If it has removed itself and then returns false, the second removal
    // finds nothing and does nothing.
    spellHolder_.push_back(spell);
    if (spell->apply()) return true;
    removeAbilitySpell(*spell);
    return false;
}

bool BattleSpellController::deployAbility(int id, Point at) {
    const std::shared_ptr<GameSprite>& hero = battle_.bec->attackingHero;
    // Without a hero, or with one that has no HeroAI, the answer is false, just as when the
    // ability itself refuses.
    HeroAI* mind = hero ? hero->get<HeroAI>() : nullptr;
    return mind && mind->useAbility(id, at);
}

void BattleSpellController::accompany(GameSprite& hero, int id) const {
    const DomainInfo& rules = *battle_.root().domainInfo;
    const CompanionRow* row = rowOf(companions, id);
    // A row is not enough: the domain data must also know the id, as a spell or as a hero ability,
    // since the table mixes both kinds.
    if (row && (rules.getSpell(id) || rules.getHeroAbility(id))) row->join(hero);
}

bool BattleSpellController::isKnown(int spellId) {
    return rowOf(spells, spellId) || rowOf(companions, spellId);
}

std::shared_ptr<GameSprite> BattleSpellController::showTargetCircle(Point at, std::uint32_t color,
                                                                    double hitRadius, int frames) const {
    return shrink(
        Effects::makeProjectile(battle_.root(), "targetwhite", Point3(at), CanvasGameRoot::LAYER_FLOOR),
        color, hitRadius, frames);
}

std::shared_ptr<GameSprite> BattleSpellController::showTargetCircleCombatant(const Combatant& victim,
                                                                             std::uint32_t color,
                                                                             double hitRadius, int frames) {
    GameSprite& body = *victim.view().mainSpriteHolder;
    // A victim without a base of its own (halfBaseSize 0) gets a circle of size 4, whatever
    // hitRadius says. The circle is added to the victim's own sprite, which is how it goes along.
    const double size = victim.halfBaseSize == 0 ? 4 : hitRadius;
    return shrink(CanvasSprites::add(body, CanvasGameRoot::LAYER_FLOOR,
                                     {.point = Point3(victim.getPointToCenterFloorOffset()),
                                      .projection = CanvasSprites::PROJECTION_OFFSET,
                                      .assetId = "targetwhite",
                                      .offset = CanvasSprites::middleOf(GameRoot::of(body), "targetwhite")}),
                  color, size, frames);
}

void BattleSpellController::removeAbilitySpell(AbilitySpell& spell) {
    const auto held = std::find_if(spellHolder_.begin(), spellHolder_.end(),
                                   [&](const auto& other) { return other.get() == &spell; });
    if (held == spellHolder_.end()) return;
    // This copy must come before erase(), which may drop the last other reference while `spell`
    // still refers to the object. The spell is out of the list before destroy() runs, so a nested
    // call for it returns at the check above.
    const std::shared_ptr<AbilitySpell> over = *held;
    spellHolder_.erase(held);
    over->destroy();
    bury(over);  // it may be its own caller
}

void BattleSpellController::removeSpells() {
    // The member is emptied before the first destroy(). A spell that calls removeAbilitySpell()
    // from there finds nothing, and the vector being walked does not change.
    for (const auto& spell : std::exchange(spellHolder_, {})) spell->destroy();
}
