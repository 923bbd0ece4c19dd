#pragma once

#include <cstdint>

#include "base/Geometry.h"

// A point of the world: x and y along the tile grid, one unit a tile, z the height. Where several hold the
// same moving point it is shared: std::shared_ptr<Point3>.
struct Point3 : Point {
    double z = 0;

    constexpr Point3() = default;
    constexpr Point3(double px, double py, double pz = 0) : Point{px, py}, z(pz) {}
    constexpr explicit Point3(Point p, double pz = 0) : Point(p), z(pz) {}
    constexpr bool operator==(const Point3& o) const { return x == o.x && y == o.y && z == o.z; }
};

// A cell of the grid.
struct IntPoint {
    std::int32_t x = 0;
    std::int32_t y = 0;
    bool operator==(const IntPoint&) const = default;
};

// A rectangle of cells, both ends included.
struct IntBounds {
    std::int32_t lowX = 0;
    std::int32_t highX = 0;
    std::int32_t lowY = 0;
    std::int32_t highY = 0;

    bool contains(IntPoint p) const { return p.x >= lowX && p.x <= highX && p.y >= lowY && p.y <= highY; }
    bool operator==(const IntBounds&) const = default;
};
