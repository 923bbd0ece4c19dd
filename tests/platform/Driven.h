#pragma once

#include <chrono>
#include <thread>

#include "base/Clock.h"
#include "platform/Loop.h"

// Holds the clock in its hand as long as it lives, and turns the loop.
class Driven {
public:
    Driven() { useClock(&clock); }
    ~Driven() { useClock(nullptr); }

    DrivenClock clock;

    void play(std::int64_t milliseconds, std::int64_t step = 10) {
        for (std::int64_t end = clock.now() + milliseconds; clock.now() < end;) {
            clock.advance(std::min(step, end - clock.now()));
            platform::theLoop().turn();
        }
    }
};

// For what comes from outside and takes real time. False if it has not come after so many rests, which take
// half a minute, and longer where others need the machine, too.
template <class Condition>
bool turnUntil(Condition condition) {
    for (int rests = 0; !condition(); ++rests) {
        if (rests == 200'000) return false;
        platform::theLoop().turn();
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    return true;
}
