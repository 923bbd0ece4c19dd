#pragma once

#include "context/Context.h"
#include "context/EventBus.h"
#include "platform/Loop.h"

// Lets a second pass: "tick" on the bus, after the model has moved on. It runs while a city is on the screen.
class GameTickTimer : public Service {
public:
    explicit GameTickTimer(Context& context);
    // In milliseconds: how far our clock is ahead of the server's. Each tick tells it.
    void restart(double timeDifferenceFromServer);
    void stop() { timer_.stop(); }
    bool isRunning() const { return timer_.isRunning(); }

private:
    void tick();
    void digGold(double milliseconds);

    platform::Timer timer_{1000};
    double timeDifference_ = 0;
    Needs<EventBus> bus{this};
};
