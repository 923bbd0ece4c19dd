#pragma once

#include <exception>
#include <set>
#include <string>

#include "base/SimulationSignal.h"
#include "moraki/BehaviorUpdater.h"
#include "moraki/Entity.h"

class Clock;
class FpsSync;

// The top of a scene. It owns the scheduler and the clock. Make it with make_shared, and destroy() it.
class Root : public Entity {
public:
    static constexpr int FPS = 60;

    // Without a clock of its own it goes by that of the process.
    explicit Root(Clock* clock = nullptr);
    ~Root() override;

    // One displayed frame.
    void update();

    // The speed of the game against real time. Only a live clock heeds it.
    double TIME_FACTOR = 1;

    Clock& clock() const;
    FpsSync& sync() const { return *sync_; }
    // Puts another clock in place, which counts from 0 again. What waits for a time goes on waiting as long
    // as it would have.
    void useSync(std::shared_ptr<FpsSync> sync);
    // Steps taken by all clocks of this scene.
    std::int32_t frameNum = 0;

    // Comes at the start of every pass, before the path searches and the clock's step. A replay deploys here:
    // so each deployment meets the same searches as in the battle.
    SimulationSignal<> passBegins;

    // An error that left a behaviour's update. The pass goes on; the same error is written only once.
    virtual void onError(std::exception_ptr error, const std::string& text);
    // Writes a line, the first time only.
    void traceOnce(const std::string& line);

    BehaviorUpdater updater{*this};

private:
    friend class FpsSync;

    Clock* const clock_;
    std::shared_ptr<FpsSync> sync_;
    std::set<std::string> reported_;
};
