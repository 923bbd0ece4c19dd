#pragma once

#include <algorithm>
#include <cmath>

// What battles bring and cost beside the score, which BattleRules.h knows. The numbers stand here, so that
// they can be tuned in one place.
namespace Spoils {

// Of the gold in a player's stores, unless a vault keeps more of it.
inline constexpr double lootableShare = 0.2;

// Greater cities bring more, by the levels of both headquarters. Villages bring little to whoever stays
// small.
constexpr int fameToWin(int attacker, int defender) {
    return std::clamp(9 + 3 * (defender - attacker), 3, std::clamp(2 * defender, 3, 18));
}
constexpr int fameWon(int toWin, int stars) {
    return toWin * stars / 3;
}
// Whoever holds their city wins some, whoever loses it pays half of what the attacker gets.
constexpr int fameOfDefender(int toWin, int stars) {
    return stars == 0 ? toWin / 3 : -fameWon(toWin, stars) / 2;
}

inline int experience(int defendingHeadquarters, double damage) {
    return static_cast<int>(std::lround(12 * defendingHeadquarters * damage));
}

}  // namespace Spoils
