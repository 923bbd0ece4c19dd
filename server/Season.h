#pragma once

#include <cmath>

// Players compete for fame in seasons of four weeks. On the last day the ranking stands still, for everybody
// to see how it ended; fame that is won then counts for the next one.
namespace Season {

inline constexpr double day = 24 * 3'600'000.0, length = 28 * day, pause = day;

inline bool isPausing(double wallTime) {
    return std::fmod(wallTime, length) >= length - pause;
}
// Changes when a pause begins, and when it is over.
inline int phaseAt(double wallTime) {
    return 2 * static_cast<int>(std::floor(wallTime / length)) + isPausing(wallTime);
}
// Until it changes next.
inline double leftAt(double wallTime) {
    return length - std::fmod(wallTime, length) - (isPausing(wallTime) ? 0 : pause);
}

}  // namespace Season
