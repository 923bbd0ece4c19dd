/*
 * Sets up one fixed battle with as many kinds of fighters as possible and plays it by a fixed
 * script. The constructor fills the setting, a caller builds a Battle from it, and fight() drives
 * that battle and returns a hash of its state after each frame. Nothing is left to chance, so two
 * runs with the same rules can be compared frame by frame, and the first difference tells where
 * they part.
 */
#pragma once

#include <vector>

#include "Battle.h"
#include "battle/BattleHash.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"

// A small town with all that defends one, the other hero among them, and an attacker who sends everybody and
// casts everything that he has.
struct Play {
    explicit Play(int heroId = UnitType::SEEKER, const DomainInfo& rules = gameRules())
        : setting(heroId, rules) {
        // Strong enough to meet the defending hero.
        HeroInfo& hero = *setting.city.home.activeHero;
        for (const auto stat :
             {AbilitySpecificInfoType::DAMAGE_PER_LEVEL, AbilitySpecificInfoType::LIFE_PER_LEVEL})
            hero.statLevels.set(static_cast<int>(stat), 10);
        // These work by themselves when carried, so they are put into slots and not among the
        // wishes in fight().
        for (const int passive : {SpellTypeInfo::BLITZ, HeroAbilityTypeInfo::ABSORB}) {
            wire::HeroSlot& slot = hero.slotsOfHero.emplace_back();
            slot.slotType = wire::HeroSlotType::SPELL;
            slot.id = passive;
        }
        // The sum less one hero leaves the other: for SEEKER this gives KETHERAN_DA_DORVALE, and
        // the reverse.
        setting.attack.defendingHeroId = UnitType::SEEKER + UnitType::KETHERAN_DA_DORVALE - heroId;
        setting.attack.defendingHeroLevel = 1;
        setting.build(BuildingTypeInfo::CITY_CENTER, -2, -2)
            .build(BuildingTypeInfo::WORKSHOP, 8, 8)
            .build(BuildingTypeInfo::STUN_TRAP, 9, 3)
            .build(BuildingTypeInfo::ENERGY_TRAP, 8, 2);
        int x = -15;
        // exchange() hands out the old x and stores the next, so the towers stand at -15, -10, -5
        // and so on in one row, one for each class in the rules.
        for (const TowerTypeDIO* tower : rules.getTowerTypes())
            setting.buildTower(tower->id, std::exchange(x, x + 5), -9);
    }

    // The state after each frame.
    std::vector<std::uint64_t> fight(Battle& battle) const {
        const int hero = setting.city.home.activeHero->heroId;
        const bool isSeeker = hero == UnitType::SEEKER;
        const int wishes[] = {UnitType::RANGER,
                              UnitType::GRUNT,
                              SpellTypeInfo::PYROBLAST,
                              UnitType::BLADE,
                              isSeeker ? HeroAbilityTypeInfo::VARN_GRENADE : HeroAbilityTypeInfo::GREEK_FIRE,
                              UnitType::VALKYRIE,
                              SpellTypeInfo::CRYOBLAST,
                              UnitType::DOC,
                              UnitType::HAMMER,
                              isSeeker ? HeroAbilityTypeInfo::RECOVER : SpellTypeInfo::HEAL,
                              SpellTypeInfo::POSSESS,
                              SpellTypeInfo::HEAL};
        // Ten frames of very uneven length, 332 ms together. The empty frame and the one of 200 ms
        // are there because the battle has to cope with both.
        const int lengths[] = {16, 17, 17, 1, 33, 0, 16, 200, 16, 16};
        std::vector<std::uint64_t> hashes;
        battle.deploy(hero, {12.3456789, 9.1});
        std::size_t next = 0;
        for (int frame = 0; frame < 8000 && !battle.isOver(); ++frame) {
            // One after the other, as soon as there is energy for it. Spells go where somebody is.
            if (frame % 25 == 3) {
                const Roster& defenders = battle.rosters().hostCombatants();
                const int wish = wishes[next];
                // Ids above HEAL are aimed at the first defender. The others get a place that
                // wanders with the frame: frame 28 gives -6.7 and 2.7. The same is used when no
                // defender is left.
                const Point at = wish > SpellTypeInfo::HEAL && !defenders.empty()
                                     ? *defenders.front()->positionMiddleIsoPoint
                                     : Point{frame % 23 - 11.7, frame % 17 - 8.3};
                // A refused wish stays the next one and is tried again 25 frames later, so nothing
                // is skipped. After the last wish the list begins again.
                if (battle.deploy(wish, at)) next = (next + 1) % std::size(wishes);
            }
            battle.step(lengths[frame % 10]);
            hashes.push_back(hashOf(battle.battle()));
        }
        return hashes;
    }

    // Open to callers, who may add buildings before they make a battle from it.
    Setting setting;
};
