#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

// The one way from a real to a whole number: the fraction is cut, NaN is 0, and what does not fit ends at the
// nearest limit.
inline std::int32_t toInt32(double value) {
    if (std::isnan(value)) return 0;
    if (value >= 2147483647.0) return std::numeric_limits<std::int32_t>::max();
    if (value <= -2147483648.0) return std::numeric_limits<std::int32_t>::min();
    return static_cast<std::int32_t>(value);
}

// For moments and lengths of time that a record may have made up: beyond the limits it goes round.
inline std::int32_t wrappingSum(std::int32_t a, std::int32_t b) {
    return static_cast<std::int32_t>(static_cast<std::int64_t>(a) + b);
}

// Halves go up, also below zero.
inline double roundHalfUp(double value) {
    return std::floor(value + 0.5);
}

// Half of a length in whole units, for placing one thing in the middle of another.
inline std::int32_t half(double value) {
    return toInt32(value) >> 1;
}
