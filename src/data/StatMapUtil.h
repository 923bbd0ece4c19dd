#pragma once

#include "data/UnitTypeDIO.h"

class DomainInfo;
struct StatIdentity;

// The list of values that a stat of its owner goes through, level by level. Null if the owner has no such
// stat.
namespace StatMapUtil {

const PerLevel* getStatValues(const DomainInfo& rules, const StatIdentity& stat);
const PerLevel* getHeroStatValues(const HeroTypeDIO& hero, int statId);
const PerLevel* getTroopStatValues(const TroopTypeDIO& troop, int statId);

}  // namespace StatMapUtil
