#pragma once

#include <cmath>

// Sine, cosine and arc tangent of the simulation. The C library's differ from machine to machine in the last
// bit, and a battle that differs in one bit soon has another winner. These use nothing but operations that
// IEEE 754 defines exactly, so they are the same everywhere (no fused multiply-add: see the build). They are
// right to about 1e-16 for the angles of a game.
namespace simulation {

inline constexpr double pi = 3.14159265358979323846;

namespace detail {
// Taylor's series, good from −π/4 to π/4.
inline double sineNearZero(double x) {
    const double s = x * x;
    double sum = -1.0 / 1307674368000.0;
    sum = sum * s + 1.0 / 6227020800.0;
    sum = sum * s - 1.0 / 39916800.0;
    sum = sum * s + 1.0 / 362880.0;
    sum = sum * s - 1.0 / 5040.0;
    sum = sum * s + 1.0 / 120.0;
    sum = sum * s - 1.0 / 6.0;
    return x + x * s * sum;
}
inline double cosineNearZero(double x) {
    const double s = x * x;
    double sum = 1.0 / 20922789888000.0;
    sum = sum * s - 1.0 / 87178291200.0;
    sum = sum * s + 1.0 / 479001600.0;
    sum = sum * s - 1.0 / 3628800.0;
    sum = sum * s + 1.0 / 40320.0;
    sum = sum * s - 1.0 / 720.0;
    sum = sum * s + 1.0 / 24.0;
    return 1.0 - 0.5 * s + s * s * sum;
}
// The angle as a number of quarter turns and a rest around zero.
struct Turned {
    int quarter;
    double rest;
};
inline Turned takeQuarters(double angle) {
    // π/2 in two parts, the first with so few digits that its products are exact.
    constexpr double high = 1.57079632673412561417, low = 6.07710050650619224932e-11;
    const double turns = std::floor(angle / (pi / 2) + 0.5);
    const double rest = (angle - turns * high) - turns * low;
    return {static_cast<int>(turns - 4 * std::floor(turns / 4)), rest};
}
}  // namespace detail

inline double sin(double angle) {
    if (!std::isfinite(angle)) return 0;
    const auto [quarter, rest] = detail::takeQuarters(angle);
    const double value = quarter % 2 == 0 ? detail::sineNearZero(rest) : detail::cosineNearZero(rest);
    return quarter < 2 ? value : -value;
}

inline double cos(double angle) {
    if (!std::isfinite(angle)) return 0;
    const auto [quarter, rest] = detail::takeQuarters(angle);
    const double value = quarter % 2 == 0 ? detail::cosineNearZero(rest) : detail::sineNearZero(rest);
    return quarter == 0 || quarter == 3 ? value : -value;
}

inline double atan(double x) {
    if (x < 0) return -atan(-x);
    if (x > 1) return pi / 2 - atan(1 / x);
    if (x > 0.4142135623730950488) return pi / 4 + atan((x - 1) / (x + 1));
    const double t = x / (1 + std::sqrt(1 + x * x));  // half the angle
    const double s = t * t;
    double sum = 0;
    for (int n = 25; n >= 3; n -= 2) sum = (1.0 / n - sum) * s;
    return 2 * (t - t * sum);
}

// The direction of (x, y), from −π to π; 0 for no direction.
inline double atan2(double y, double x) {
    if (x > 0) return atan(y / x);
    if (x < 0) return y >= 0 ? atan(y / x) + pi : atan(y / x) - pi;
    return y > 0 ? pi / 2 : y < 0 ? -pi / 2 : 0;
}

}  // namespace simulation
