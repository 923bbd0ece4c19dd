#pragma once

// a·t² + b·t + c.
struct Quadratic {
    double a = 0, b = 0, c = 0;
    double operator()(double t) const { return a * t * t + b * t + c; }

    // The one with these values at `distance`, half way, and at 0.
    static Quadratic through(double distance, double far, double middle, double near) {
        return {2 * (far + near - 2 * middle) / (distance * distance),
                (4 * middle - far - 3 * near) / distance, near};
    }
};
