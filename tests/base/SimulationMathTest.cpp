/*
 * Compares the simulation's own sine, cosine and arctangent with the standard library, within a
 * few units of the last digit.
 */
#include "base/SimulationMath.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(SimulationMath, agreesWithTheLibraryToTheLastDigits) {
    // Runs through almost eight turns in either direction, so the reduction of large and negative
    // angles is tested too.
    for (double angle = -50; angle < 50; angle += 0.0137) {
        EXPECT_NEAR(simulation::sin(angle), std::sin(angle), 3e-16) << angle;
        EXPECT_NEAR(simulation::cos(angle), std::cos(angle), 3e-16) << angle;
        EXPECT_NEAR(simulation::atan2(std::sin(angle), std::cos(angle)),
                    std::atan2(std::sin(angle), std::cos(angle)), 1e-15)
            << angle;
    }
    // Each x is also used negated, which covers the left half of the plane with its jump at pi.
    for (double x : {1e-9, 0.1, 0.41, 0.42, 1.0, 1.01, 7.0, 1e9})
        for (double y : {-3.0, -1e-9, 0.0, 2.0}) {
            EXPECT_NEAR(simulation::atan2(y, x), std::atan2(y, x), 1e-15);
            EXPECT_NEAR(simulation::atan2(y, -x), std::atan2(y, -x), 1e-15);
        }
    // These two are compared exactly, without tolerance.
    EXPECT_EQ(simulation::atan2(0, 0), 0);
    EXPECT_EQ(simulation::atan2(-1, 0), -simulation::pi / 2);
}
