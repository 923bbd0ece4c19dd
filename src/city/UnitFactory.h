#pragma once

#include <memory>

#include "city/BattleParts.h"
#include "city/UnitData.h"

class CanvasGameRoot;
class GameSprite;

// Puts units together: mind, animation, movement and view, by their type.
namespace UnitFactory {

// One more unit in the present city, at (0, 0) unless its mind knows a better place. One that is not in the
// table is there, but shows and does nothing.
std::shared_ptr<GameSprite> createUnit(CanvasGameRoot& root, std::shared_ptr<UnitData> data,
                                       Side side = SIDE_NONE);

// The definition of all citizens, which the game's data lack.
const GenericUnitTypeDIO& citizen();

}  // namespace UnitFactory
