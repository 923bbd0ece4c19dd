#pragma once

#include <algorithm>
#include <vector>

#include "data/StatIdentity.h"

// Work with a timer that the server runs for the player. Nothing here counts down: what is left follows from
// the time that has passed since the record was made, and may fall below 0 until the server ends the job. All
// times are milliseconds, all clocks the wall clock.
struct JobTime {
    JobTime(double remainingNow, double whole);
    JobTime(double remainingThen, double whole, double then)
        : durationRemaining(remainingThen), originalDuration(whole), jobCreationTime(then) {}

    double durationRemaining;  // as the server stated it
    double originalDuration;   // milliseconds for every kind of job; the game data has seconds
    double jobCreationTime;    // now, unless given

    double remaining() const;
    double done() const { return originalDuration - remaining(); }
    int hardCurrencyToFinish() const;
};

// A building that is being built or improved.
struct BuildingUpgradeJob {
    int instanceId;
    int targetLevel;  // the level that the job builds
    JobTime time;

    bool isSameJob(const BuildingUpgradeJob& o) const { return instanceId == o.instanceId; }
};

// A tower that becomes one of another class.
struct TowerChangeJob {
    int instanceId;
    int towerTypeId;  // the class to come
    JobTime time;

    bool isSameJob(const TowerChangeJob& o) const { return instanceId == o.instanceId; }
};

// A troop or a spell that rises as a whole, not in one of its stats.
struct UnitUpgradeJob {
    int ownerType;  // StatOwnerType::TROOP or SPELL
    int typeId;
    JobTime time;

    bool isSameJob(const UnitUpgradeJob& o) const { return typeId == o.typeId; }
};

// A lesson: a stat rises by one level.
struct StatUpgradeJob {
    StatIdentity statIdentity;
    JobTime time;

    // The owner's type is not part of the key: type ids of different owners never meet.
    bool isSameJob(const StatUpgradeJob& o) const {
        return statIdentity.statId == o.statIdentity.statId && statIdentity.ownerId == o.statIdentity.ownerId;
    }
};

// For whoever finds a job or none.
template <class Job>
const JobTime* timeOf(const Job* job) {
    return job ? &job->time : nullptr;
}

// A job that was scheduled takes the place of the one that ran for the same thing. If nothing was said of
// its time, the time of that one goes on.
template <class Job>
void putJob(std::vector<Job>& jobs, Job job, bool isTimeKnown = true) {
    const auto same = std::find_if(jobs.begin(), jobs.end(), [&](const Job& j) { return j.isSameJob(job); });
    if (same == jobs.end()) return jobs.push_back(job);
    if (!isTimeKnown) job.time = same->time;
    *same = job;
}
