#pragma once

#include <random>

// Random numbers for looks and sounds, which no replay has to repeat. It is a type of its own, so that it
// cannot be handed to the simulation by mistake.
class RandomLooks {
public:
    RandomLooks() : engine_(std::random_device{}()) {}
    explicit RandomLooks(unsigned seed) : engine_(seed) {}

    // From 0 up to, but not including, 1.
    double next() { return (engine_() >> 11) * 0x1.0p-53; }

private:
    std::mt19937_64 engine_;
};

// The one source that everybody shares on a thread. Tests may seed it.
inline RandomLooks& randomLooks() {
    thread_local RandomLooks source;
    return source;
}
