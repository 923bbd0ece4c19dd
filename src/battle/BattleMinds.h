#pragma once

#include <memory>

#include "city/BattleParts.h"

class BaseUnitAI;
class BuildingAI;
struct BuildingInfo;

// Who fights, and how: the tables in the source file have a row for every unit and every kind of building.
// Whoever is not there does not fight and cannot be deployed.
namespace BattleMinds {

bool has(int unitId, Side side);
std::shared_ptr<BaseUnitAI> makeFor(int unitId, Side side);

// None for a building that only stands there.
std::shared_ptr<BuildingAI> makeFor(const BuildingInfo& building);

}  // namespace BattleMinds
