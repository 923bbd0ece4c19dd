#pragma once

#include "context/Context.h"
#include "context/EventBus.h"
#include "platform/Loop.h"

// Lets a second pass: "tick" on the bus, after the model has moved on. It runs while a city is on the screen.
class GameClock : public Service {
public:
    explicit GameClock(Context& context);
    void restart();
    void stop() { timer_.stop(); }
    bool isRunning() const { return timer_.isRunning(); }

private:
    void tick();
    void digGold(double milliseconds);

    platform::Timer timer_{1000};
    Needs<EventBus> bus{this};
};
