#pragma once

#include <cstdint>

// Where all time comes from. Nobody asks the operating system: a test holds the clock in its hand and plays a
// whole session in a second, the same way every time.
class Clock {
public:
    virtual ~Clock() = default;

    // Whole milliseconds since the program started. Never 0, never back: stored values may use 0 for "never".
    virtual std::int64_t now() const = 0;
    // Milliseconds since 1970, UTC. It may jump when the player sets the watch. No measurement mixes the two.
    virtual double wallTime() const = 0;
    virtual void wait(std::int64_t milliseconds) = 0;
};

// A clock that stands until it is moved.
class DrivenClock : public Clock {
public:
    explicit DrivenClock(std::int64_t start = 1, double wallStart = 1'700'000'000'000.0)
        : now_(start), wall_(wallStart) {}

    std::int64_t now() const override { return now_; }
    double wallTime() const override { return wall_; }
    void wait(std::int64_t milliseconds) override { advance(milliseconds); }
    void advance(std::int64_t milliseconds) {
        now_ += milliseconds;
        wall_ += static_cast<double>(milliseconds);
    }

private:
    std::int64_t now_;
    double wall_;
};

// The clock of this process: the system's, unless a test or the pilot has put its own in place.
Clock& theClock();
void useClock(Clock* clock);
