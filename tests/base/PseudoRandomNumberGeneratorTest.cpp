/*
 * Pins the generator to fixed numbers, so that the same seed yields the same sequence on each
 * platform. The state is multiplied by 16807 modulo 2^31 - 1, starting from 1.
 */
#include "base/PseudoRandomNumberGenerator.h"

#include <gtest/gtest.h>

TEST(PseudoRandomNumberGenerator, drawsTheSameSequenceEverywhere) {
    PseudoRandomNumberGenerator random;
    // The values are multiples of 1/32, which a double holds exactly, so no tolerance is needed.
    const auto expect = [&](std::uint32_t seed, double value) {
        EXPECT_EQ(random.nextDouble(), value);
        EXPECT_EQ(random.seed, seed);
    };
    expect(16807, 0.21875);
    expect(282475249, 0.53125);
    expect(1622650073, 0.78125);

    random.seed = 123456;
    expect(2074924992, 0.0625);
    expect(277396911, 0.46875);
    expect(22885540, 0.125);
    expect(237697967, 0.46875);
    expect(670147949, 0.40625);
    expect(1772333975, 0.71875);
}

TEST(PseudoRandomNumberGenerator, stepsAsInWideNumbers) {
    // The product can exceed 32 bits, so the expected value is computed in 64. The seeds lie
    // around the 15- and 16-bit limits and at the largest state.
    for (const std::uint32_t seed : {1u, 32767u, 32768u, 65535u, 65536u, 2147483646u}) {
        PseudoRandomNumberGenerator random;
        random.seed = seed;
        random.nextDouble();
        EXPECT_EQ(random.seed, std::uint64_t{seed} * 16807 % 2147483647) << seed;
    }
}
