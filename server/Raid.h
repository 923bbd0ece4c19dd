#pragma once

#include <vector>

#include "battle/HeadlessBattle.h"
#include "data/TypeIds.h"
#include "server/BattleArchive.h"

// Attacks without a player behind them: neighbours who come while somebody is away, and those by whom
// bench/battle/balance shows how strong everybody is.
namespace Raid {

inline constexpr int slotsOfAHero = 3;

// A hero and whom he brings along.
struct Army {
    int hero = UnitType::SEEKER;
    int level = 1;             // of the headquarters that it comes from
    std::vector<int> slots{};  // troops and spells
};

// Whom a player with such a headquarters usually takes along.
Army usualArmy(const DomainInfo& rules, int level);
// As the records of a battle have it.
void enlist(const Army& army, const DomainInfo& rules, wire::BattleSetup& setup,
            wire::BattleRelatedMilitarySnapshot& stats);

// Where to land, as seen from the middle of the city: the direction is an angle. Without a distance it is at
// the edge.
Point landing(double direction, double distance = 16);
// Fights to the end, as somebody does who has a plan, but no second thought: all land at one place, in turn
// and beside the hero.
void storm(HeadlessBattle& fight, const Army& army, Point place,
           const HeadlessBattle::Watcher& afterEachFrame = {});

}  // namespace Raid
