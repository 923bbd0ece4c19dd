#pragma once

#include "data/UnitTypeDIO.h"

// The list of values that a stat of its owner goes through, level by level. Null if the owner has no such
// stat.
namespace StatMapUtil {

const PerLevel* getHeroStatValues(const HeroTypeDIO& hero, int statId);
const PerLevel* getTroopStatValues(const TroopTypeDIO& troop, int statId);

}  // namespace StatMapUtil
