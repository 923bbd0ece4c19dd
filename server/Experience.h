#pragma once

#include <cmath>

// How fast players rise. The curves stand here, so that they can be tuned in one place.
namespace Experience {

// From one level to the next.
inline int neededAt(int level) {
    return static_cast<int>(30 * std::pow(level, 1.6) / 5) * 5 + 20;
}

// In all, from the first level on.
inline int upTo(int level) {
    int sum = 0;
    while (--level > 0) sum += neededAt(level);
    return sum;
}

// For a building that took so long: short works feel rewarding, long ones do not lift by ten levels at once.
inline int forWork(double seconds) {
    return 5 + static_cast<int>(2 * std::sqrt(seconds));
}

// What a unit has learnt by the time that its building is due for the next level: two thirds of what it may.
constexpr int usualSkill(int buildingLevel) {
    return 2 * buildingLevel;
}

}  // namespace Experience
