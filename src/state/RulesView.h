#pragma once

#include "data/CityRules.h"

struct BasicCityInfo;
struct CityInfo;
struct UserInfo;

// The player's state as CityRules looks at it.
CityRules::City rulesViewOf(const CityInfo& city, const UserInfo& user);
// Buildings alone: enough for what may stand where, and how much gold there is room for.
CityRules::Buildings rulesViewOf(const BasicCityInfo& city);
