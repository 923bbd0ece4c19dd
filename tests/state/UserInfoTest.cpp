#include "state/UserInfo.h"

#include <gtest/gtest.h>

#include "base/Clock.h"

// While a device sleeps, its clock goes on, and the time that the program counts stands still.
TEST(UserInfo, knowsTheServersTimeAlsoAfterASleep) {
    constexpr double hour = 3'600'000, here = 1.7e12, there = here - 3 * hour;
    DrivenClock fallsAsleep(5000, here), wakes(5000, here + hour);
    useClock(&fallsAsleep);
    UserInfo user;
    user.currentTimeInMillisWhenUserStatus = there;
    user.userStatusCameAt = theClock().wallTime();
    useClock(&wakes);
    EXPECT_EQ(user.serverTime(), there + hour);
    useClock(nullptr);
}
