#pragma once

#include "data/Lesson.h"
#include "state/AttackInfo.h"
#include "state/CityInfo.h"

class DomainInfo;
namespace wire {
struct BattleRelatedMilitarySnapshot;
struct BattleSetup;
struct CityLayout;
struct ForeignCitySnapshot;
}  // namespace wire

// How an attack is read from what the server says, for a new battle, for one that is played again, and for
// who looks into its record. The order matters: the city first, then who defends it.

// Replaces the city on the screen by the one under attack, and tells who defends it. A city without a hall of
// heroes has a defender of level 0.
void loadDefender(CityInfo& city, AttackInfo& attack, const wire::ForeignCitySnapshot& snapshot,
                  const DomainInfo& domain);
// The same with a computer-run city, whose plan also says what can be won there.
void loadDefender(CityInfo& city, AttackInfo& attack, const wire::CityLayout& plan, const DomainInfo& domain);
// The hero of a computer-run city: he has trained nothing.
void loadComputerHero(AttackInfo& attack, int heroId, int level);
// How long the battle may last when the attacking hero has rested so far.
void setRest(AttackInfo& attack, double restRatio, const DomainInfo& domain);

// Adds what the hero is lent in such a lesson to what the player has trained.
void lendStrength(wire::BattleRelatedMilitarySnapshot& army, Lesson lesson, const DomainInfo& domain);

// Replaces the player's army by the one that fought that battle.
void loadAttackingArmy(HomeCityInfo& home, const wire::BattleSetup& setup,
                       const wire::BattleRelatedMilitarySnapshot& army);
