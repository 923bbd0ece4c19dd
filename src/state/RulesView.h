#pragma once

#include "data/CityRules.h"
#include "state/CityInfo.h"
#include "state/UserInfo.h"

// The player's state as CityRules looks at it.
CityRules::City rulesViewOf(const CityInfo& city, const UserInfo& user);
// Buildings alone: enough for what may stand where, and how much gold there is room for.
CityRules::Buildings rulesViewOf(const BasicCityInfo& city);
