#pragma once

#include <map>

#include "data/UnitTypeDIO.h"
#include "moraki/UnitMovement.h"
#include "state/CityInfo.h"

// What a unit's sprite knows of the unit.
class UnitData : public UnitTraits {
public:
    explicit UnitData(const GenericUnitTypeDIO& type, int unitLevel = 0, StatLevels stats = {},
                      std::map<int, StatLevels> abilityStats = {})
        : dio(type),
          level(unitLevel),
          statLevels(std::move(stats)),
          abilityStatLevels(std::move(abilityStats)) {}

    const GenericUnitTypeDIO& dio;
    const int level;  // of its looks
    const StatLevels statLevels;
    const std::map<int, StatLevels> abilityStatLevels;  // of a hero, by ability

    double haste = 1;

    double speed() const override { return dio.speed * haste; }
    double standardAltitude() const override { return dio.isFlying() ? 3 : 0; }
};
