#pragma once

#include "context/Context.h"
#include "context/EventBus.h"
#include "platform/Loop.h"

// Lets a second pass: "tick" on the bus. It only sets the pace; whoever hears it measures by itself how much
// time has gone. It runs while a city is on the screen, and ends with its context.
class GameTickTimer : public ContextMember {
public:
    static constexpr int TICK_TIME_INTERVAL = 1000;  // ms

    explicit GameTickTimer(Context& context);

    // Once, before the first start. In milliseconds; each tick tells it.
    void configure(double timeDifferenceFromServer);
    void start();
    void stop();
    bool isRunning() const { return timer_.isRunning(); }

private:
    platform::Timer timer_{TICK_TIME_INTERVAL};
    bool isConfigured_ = false;
    double timeDifference_ = 0;
    Connections connections_;
    Needs<EventBus> bus{this};
};
