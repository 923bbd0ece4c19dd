#pragma once

#include "base/MatrixXY.h"

// a·t² + b·t + c.
struct Quadratic {
    double a = 0, b = 0, c = 0;
    double operator()(double t) const { return a * t * t + b * t + c; }

    // The one with these values at `distance`, half way, and at 0.
    static Quadratic through(double distance, double far, double middle, double near) {
        const double half = distance / 2;
        const MatrixXY powers(3, 3, {distance * distance, distance, 1, half * half, half, 1, 0, 0, 1});
        const MatrixXY curve = powers.inverse().mulMatrix({1, 3, {far, middle, near}});
        return {curve.getElement(0, 0), curve.getElement(0, 1), curve.getElement(0, 2)};
    }
};
