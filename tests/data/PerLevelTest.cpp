#include "data/PerLevel.h"

#include <gtest/gtest.h>

#include "content/GameFiles.h"

TEST(PerLevel, answersForEveryLevel) {
    const PerLevel costs({0, 50, 80}, "costs");
    EXPECT_EQ(costs[1], 50);
    EXPECT_EQ(costs[7], 80) << "the last value goes on";
    EXPECT_EQ(costs[-1], 0);
    EXPECT_EQ(costs.exactly(2), 80);
    EXPECT_EQ(costs.exactly(3), std::nullopt) << "there is no price for a level that cannot be reached";
}

TEST(PerLevel, complainsOnceOfAListWithoutValues) {
    const game_files::LogLines log;
    const PerLevel none({}, "rangePerLevel");
    for (int frame = 0; frame < 60; ++frame) EXPECT_EQ(none[3], 0);
    ASSERT_EQ(log.lines().size(), 1u);
    EXPECT_NE(log.lines().front().find("rangePerLevel"), std::string::npos);
}
