#pragma once

#include <vector>

#include "base/Geometry.h"

// A slice of a pie, as a mask for Container::setMask. It begins at twelve o'clock and takes that part of a
// full turn, clockwise; a negative part goes the other way. Its straight sides touch the circle from outside,
// so that nothing of a round picture is lost.
std::vector<Point> pieSlice(Point centre, double radius, double part);
