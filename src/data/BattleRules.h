#pragma once

#include <algorithm>
#include <array>

#include "base/Numbers.h"

// How a battle is scored. The battle's display, the server and the result all ask here.
namespace BattleRules {

// The destroyed share of a city, in percent, that earns the first, second and third star.
inline constexpr std::array STAR_THRESHOLDS = {50.0, 75.0, 100.0};
// By stars: the share of the gold that the attacker cannot get yet, however much has fallen.
inline constexpr std::array STAR_LOOT_REWARDS = {0.6, 0.5, 0.3, 0.0};

constexpr int starsFor(double destroyedPercentage) {
    int stars = 0;
    for (double threshold : STAR_THRESHOLDS) stars += destroyedPercentage >= threshold;
    return stars;
}

// What the speed of a whole victory is praised with: the share of the time that was left, in percent.
inline int timeBonus(double damage, double timeLeft, double duration) {
    return damage == 1 && duration > 0 ? toInt32(timeLeft / duration * 100) : 0;
}

// How far a hero has rested from the last battle, 0 to 1, when so much of the whole rest is still to come.
constexpr double restRatio(double left, double whole) {
    return whole > 0 ? std::clamp(1 - left / whole, 0.0, 1.0) : 1;
}

// How long a city is left alone after an attack, by the stars that it lost.
constexpr double protection(int stars) {
    constexpr std::array hours = {2.0, 8.0, 12.0, 16.0};
    return hours[static_cast<std::size_t>(stars)] * 3'600'000;
}

// What is still to be had of a city's gold when `healthRatio` of it stands.
constexpr double lootLeft(double lootAtStart, double healthRatio, int stars) {
    return lootAtStart * std::max(0.0, healthRatio) * 0.4 +
           STAR_LOOT_REWARDS[static_cast<std::size_t>(stars)] * lootAtStart;
}

}  // namespace BattleRules
