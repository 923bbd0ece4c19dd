/*
 * Plays a town for 3600 passes and wants fewer than 144 of them to raise the allocation counter.
 */
#include "Allocations.h"
#include "City.h"

TEST(City, allocatesOnlyWhenSomebodyLooksForAWay) {
    City city;
    city.buildTown();
    city.show();
    city.play(5);
    int busy = 0;
    constexpr int passes = 60 * 60;
    for (int i = 0; i < passes; ++i) {
        const int before = allocations;
        city.run();
        busy += allocations > before;
    }
    EXPECT_LT(busy, passes / 25);
}
