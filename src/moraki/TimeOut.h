#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "moraki/Component.h"

// Jobs for later, done inside of a pass: so they come at the same moment in a battle and in its replay.
class TimeOut : public Behavior {
public:
    static constexpr ComponentKey<TimeOut> key{"TimeOut"};
    using Job = std::function<void()>;

    // After so many steps of the clock, at least one.
    void addJobToFrame(int frames, Job job);
    // In the first pass that is later than that by the clock's real time. Of the same moment, first come
    // first.
    void addJobToTime(double milliseconds, Job job);

    void bind() override;
    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    struct Waiting {
        std::int32_t target;
        Job job;
    };
    std::vector<Waiting> frameJobs_;  // in the order of adding
    std::vector<Waiting> timeJobs_;   // the next one first
    class Root* root_ = nullptr;
};
