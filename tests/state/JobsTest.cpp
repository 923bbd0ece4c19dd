/*
 * Checks that putJob finds a job by its first two numbers, stat and unit. A match is overwritten
 * where it stands, so the third job takes place 0 and the second keeps place 1.
 */
#include "state/Jobs.h"

#include <gtest/gtest.h>

#include "data/TypeIds.h"

TEST(Jobs, putsANewJobInThePlaceOfTheOneForTheSameThing) {
    std::vector<StatUpgradeJob> jobs;
    putJob(jobs, {{1, 102, StatOwnerType::TROOP}, {5, 10, 0}});
    putJob(jobs, {{2, 102, StatOwnerType::TROOP}, {6, 10, 0}});
    putJob(jobs, {{1, 102, StatOwnerType::HERO}, {7, 10, 0}});  // whose stat it is does not count
    ASSERT_EQ(jobs.size(), 2u);
    EXPECT_EQ(jobs[0].time.durationRemaining, 7);
    EXPECT_EQ(jobs[1].time.durationRemaining, 6);
    putJob(jobs, {{2, 102, StatOwnerType::TROOP}, {0, 10, 0}}, false);
    EXPECT_EQ(jobs[1].time.durationRemaining, 6) << "nothing was said of its time";
}
