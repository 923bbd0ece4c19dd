/*
 * Holds jobs until a frame number or a real time is reached and runs them from update(). Frame
 * jobs are picked out by their exact frame, time jobs are taken from the front of a sorted list.
 * Adding a job enables the behavior, and a pass that begins with both lists empty disables it.
 */
#include "moraki/TimeOut.h"

#include <algorithm>
#include <functional>

#include "base/Numbers.h"
#include "moraki/FpsSync.h"
#include "moraki/Root.h"

void TimeOut::bind() {
    root_ = owner()->root();
}

void TimeOut::addJobToFrame(int frames, Job job) {
    enable();
    frameJobs_.push_back({root_->frameNum + frames, std::move(job)});
}

void TimeOut::addJobToTime(double milliseconds, Job job) {
    enable();
    const std::int32_t target = toInt32(root_->sync().lastRealTime + milliseconds);
    // Goes behind the jobs of equal target, which keeps the order of adding.
    const auto later = std::upper_bound(timeJobs_.begin(), timeJobs_.end(), target,
                                        [](std::int32_t time, const Waiting& w) { return time < w.target; });
    timeJobs_.insert(later, {target, std::move(job)});
}

void TimeOut::clockJumped(std::int32_t realTime, std::int32_t) {
    // All targets shift alike, so the order stays; frame jobs count steps and need no shift.
    for (Waiting& waiting : timeJobs_) waiting.target = wrappingSum(waiting.target, realTime);
}

void TimeOut::update() {
    if (frameJobs_.empty() && timeJobs_.empty()) disable();

    // Taken out first: a job may add others, and one that fails does not run again.
    const auto isDue = [this](const Waiting& w) { return w.target == root_->frameNum; };
    const auto rest = std::stable_partition(frameJobs_.begin(), frameJobs_.end(), std::not_fn(isDue));
    std::vector<Waiting> due(std::make_move_iterator(rest), std::make_move_iterator(frameJobs_.end()));
    frameJobs_.erase(rest, frameJobs_.end());
    for (const Waiting& waiting : due) waiting.job();

    // A target of 1000 waits while the time is 1000 and runs at 1001, so a job that adds itself
    // again with 0 ms cannot loop here.
    while (!timeJobs_.empty() && timeJobs_.front().target < root_->sync().lastRealTime) {
        const Job job = std::move(timeJobs_.front().job);
        timeJobs_.erase(timeJobs_.begin());
        job();
    }
}
