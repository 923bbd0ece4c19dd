#pragma once

#include <exception>
#include <set>
#include <string>

#include "moraki/BehaviorUpdater.h"
#include "moraki/Entity.h"

class FpsSync;

// The top of a scene. It owns the scheduler and the clock. Make it with make_shared, and destroy() it.
class Root : public Entity {
public:
    static constexpr int FPS = 60;

    Root();
    ~Root() override;

    // One displayed frame.
    void update();

    // The speed of the game against real time. Only a live clock heeds it.
    double TIME_FACTOR = 1;

    FpsSync& sync() const { return *sync_; }
    // Puts another clock in place, which counts from 0 again. What waits for a time goes on waiting as long
    // as it would have.
    void useSync(std::shared_ptr<FpsSync> sync);

    // An error that left a behaviour's update. The pass goes on; the same error is written only once.
    virtual void onError(std::exception_ptr error, const std::string& text);

    BehaviorUpdater updater{*this};

protected:
    friend class FpsSync;
    // The clock has jumped by so much without time having passed: milliseconds, real and of the game.
    virtual void clockJumped(int realTime, int gameTime);

private:
    std::shared_ptr<FpsSync> sync_;
    std::set<std::string> reported_;
};
