#pragma once

#include <algorithm>
#include <cstdint>

// How fast the game shows its frames, and how long its clocks count. A battle's record holds the length of
// each frame, so whoever judges it goes by the same numbers.
namespace Pace {

inline constexpr int usualFrame = 16;  // ms
// Where the display sets the pace, frames may be shorter, but not shorter than this.
inline constexpr int shortestFrame = 11;  // ms
// So on fast displays a frame lasts for two pictures or more. The rate is 0 if nobody knows it.
constexpr int displayPicturesPerFrame(int rate) {
    return std::max(1, (rate * shortestFrame + 999) / 1000);
}

// Moments have 32 bits. A clock of the scene that has counted half of that gives way to a new one, and the
// other half is more than any battle needs.
inline constexpr std::int32_t longestCount = 1 << 30;  // ms

}  // namespace Pace
