/*
 * Curves that turn a tween's time into its progress; they begin at 0 and end at 1, but easeInBack
 * dips below 0 on its way.
 */
#include "velum/Tween.h"

namespace velum {

double linear(double t) {
    return t;
}
double easeIn(double t) {
    return t * t * t;
}
double easeOut(double t) {
    return 1 - easeIn(1 - t);
}
double easeInOut(double t) {
    // The halves meet at 0.5: 4 * 0.125 and 1 - 4 * 0.125.
    return t < 0.5 ? 4 * t * t * t : 1 - 4 * easeIn(1 - t);
}
double easeInBack(double t) {
    constexpr double s = 1.70158;
    return t * t * ((s + 1) * t - s);
}
double easeOutBounce(double t) {
    const auto arc = [](double u, double top) { return 7.5625 * u * u + top; };
    if (t < 1 / 2.75) return arc(t, 0);
    if (t < 2 / 2.75) return arc(t - 1.5 / 2.75, 0.75);
    if (t < 2.5 / 2.75) return arc(t - 2.25 / 2.75, 0.9375);
    return arc(t - 2.625 / 2.75, 0.984375);
}

}  // namespace velum
