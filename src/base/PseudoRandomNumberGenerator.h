#pragma once

#include <cstdint>

// The random numbers of a battle. Whoever draws here takes part in the replay: a draw more or less anywhere
// changes every later one. What only looks random uses RandomLooks instead.
//
// Draw at most once in the arguments of a call: each compiler evaluates them in an order of its own.
class PseudoRandomNumberGenerator {
public:
    std::uint32_t seed = 1;

    double nextDouble() {
        step();
        const std::uint32_t i = seed & 31;
        return i < 4 ? (4 + i) / 64.0 : i / 32.0;
    }

private:
    // seed · 16807 mod 2³¹ − 1, without leaving 32 bits.
    void step() {
        const std::uint32_t high = 16807 * (seed >> 16);
        std::uint32_t low = 16807 * (seed & 0xFFFF) + ((high & 0x7FFF) << 16) + (high >> 15);
        if (low > 0x7FFFFFFF) low -= 0x7FFFFFFF;
        seed = low;
    }
};
