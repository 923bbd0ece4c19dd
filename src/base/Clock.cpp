#include "base/Clock.h"

#include <chrono>
#include <thread>

namespace {

class SystemClock : public Clock {
public:
    std::int64_t now() const override {
        using namespace std::chrono;
        return duration_cast<milliseconds>(steady_clock::now() - start_).count() + 1;
    }
    double wallTime() const override {
        using namespace std::chrono;
        return static_cast<double>(
            duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
    }
    void wait(std::int64_t milliseconds) override {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    }

private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

SystemClock systemClock;
Clock* current = &systemClock;

}  // namespace

Clock& theClock() {
    return *current;
}

void useClock(Clock* clock) {
    current = clock ? clock : &systemClock;
}
