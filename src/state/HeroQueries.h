#pragma once

#include <map>
#include <memory>
#include <variant>
#include <vector>

#include "context/Context.h"
#include "data/DomainInfo.h"
#include "state/CityInfo.h"

// What a hero takes into battle in one slot.
using SlotItemDIO = std::variant<const SpellTypeDIO*, const TroopTypeDIO*>;

// The player's heroes, by what the player has and the rules say together. Battle, HUD and windows ask here;
// HomeCityInfo alone knows the plain records. Empty slots and unknown ids are left out of all answers, and
// without an active hero those about him are empty.
class HeroQueries : public Service {
public:
    using Service::Service;

    int getOwnedHeroCount() const;                // hired ones included
    const HeroTypeDIO* getActiveHeroDIO() const;  // null without an active hero
    // Whose ability it is; null if the player has no record of him.
    std::shared_ptr<HeroInfo> getHeroInfoByHeroAbilityId(int abilityId) const;

    // What lies in a hero's slots, and the energy that it takes in battle, by the id of the spell or troop. A
    // spell without a price has -1.
    std::map<int, SlotItemDIO> getHeroAbilityDIOs(int heroId) const;
    std::map<int, double> getHeroAbilityCosts(int heroId) const;
    std::map<int, SlotItemDIO> getActiveHeroAbilityDIOs() const;
    std::map<int, double> getActiveHeroAbilityCosts() const;

    // What the active hero can do: the ids in the slots, 0 for an empty one, and those of the abilities that
    // the hero's level has opened, in ascending order.
    std::vector<int> getActiveHeroAbilityIdVector() const;
    // How far the player has trained each ability of a hero, by ability.
    std::map<int, StatLevels> getHeroAbilityStatLevelsByHeroId(int heroId) const;

protected:
    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
};
