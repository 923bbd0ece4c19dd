/*
 * Builds the slice as the centre followed by points along a hexagon around the circle.
 */
#include "ui/Pie.h"

#include <cmath>
#include <numbers>

std::vector<Point> pieSlice(Point centre, double radius, double part) {
    using std::numbers::pi;
    constexpr int sides = 6;
    const double reach = radius / std::cos(pi / sides), size = std::abs(part) * sides;
    const auto corner = [&](double side) {
        const double angle = std::copysign(side / sides, part) * 2 * pi - pi / 2;
        return centre + Point{std::cos(angle), std::sin(angle)} * reach;
    };
    std::vector<Point> slice{centre};
    // A part of 0.25 makes size 1.5: corners at -90 and -30 degrees here, then 0 degrees below.
    for (int side = 0; side <= size; ++side) slice.push_back(corner(side));
    if (size != std::floor(size)) slice.push_back(corner(size));
    return slice;
}
