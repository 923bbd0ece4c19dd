#pragma once

#include <algorithm>

#include "velum/DisplayObject.h"

// Shows a picture in the middle of a room, as large as the room allows, but never blown up.
inline void fitInto(velum::DisplayObject& picture, Point corner, Size room) {
    picture.setScale(1);
    if (picture.width() <= 0 || picture.height() <= 0) return;
    picture.setScale(std::min({room.width / picture.width(), room.height / picture.height(), 1.0}));
    const Rect bounds = picture.bounds();
    picture.setPosition(picture.x() + corner.x - bounds.x + (room.width - bounds.width) / 2,
                        picture.y() + corner.y - bounds.y + (room.height - bounds.height) / 2);
}
