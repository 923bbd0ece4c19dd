#pragma once

#include <cmath>

// Players compete for fame in seasons of four weeks, one after the other.
namespace Season {

inline constexpr double length = 28 * 24 * 3'600'000.0;

inline int at(double wallTime) {
    return static_cast<int>(std::floor(wallTime / length));
}
inline double leftAt(double wallTime) {
    return length - std::fmod(wallTime, length);
}

}  // namespace Season
