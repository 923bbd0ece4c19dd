#include "base/PseudoRandomNumberGenerator.h"

#include <gtest/gtest.h>

TEST(PseudoRandomNumberGenerator, drawsTheSameSequenceEverywhere) {
    PseudoRandomNumberGenerator random;
    random.seed = 123456;
    const struct {
        std::uint32_t seed;
        double value;
    } draws[] = {{2074924992, 0.0625}, {277396911, 0.46875}, {22885540, 0.125},
                 {237697967, 0.46875}, {670147949, 0.40625}, {1772333975, 0.71875}};
    for (const auto& draw : draws) {
        EXPECT_EQ(random.nextDouble(), draw.value);
        EXPECT_EQ(random.seed, draw.seed);
    }
}
