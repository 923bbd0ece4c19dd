#pragma once

#include "state/BattleRecords.h"
#include "ui/Slots.h"

// Pictures as windows and celebrations show them.

// In the middle of a room, at this scale.
void placeIn(velum::DisplayObject& picture, Point corner, Size room, double scale);
// The same, as large as the room allows, but never blown up.
void fitInto(velum::DisplayObject& picture, Point corner, Size room);

// As high as it is wide.
std::shared_ptr<GenericSlotView> addSquareSlot(velum::Container& parent, double side);

// Of what a building's next level brings.
std::shared_ptr<velum::DisplayObject> pictureOf(const UnlockedItem& item);
// The same in a small frame.
class UnlockedSlotView : public MPSprite {
public:
    static constexpr double side = 68;
    explicit UnlockedSlotView(const UnlockedItem& item);
};
