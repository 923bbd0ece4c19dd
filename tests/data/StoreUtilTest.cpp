#include "data/StoreUtil.h"

#include <gtest/gtest.h>

TEST(StoreUtil, pricesTimeRoundedDown) {
    struct Case {
        double seconds;
        int gems;
    };
    const Case cases[] = {{-5, 0},        {0, 0},         {0.5, 1},     {60, 1},      {60.5, 1},
                          {61, 1},        {247, 2},       {3599, 19},   {3600, 20},   {3601, 20},
                          {7200, 30},     {43200, 134},   {86399, 259}, {86400, 260}, {604799, 999},
                          {604800, 1000}, {1209600, 1863}};
    for (const Case& c : cases) EXPECT_EQ(StoreUtil::timeToHardCurrency(c.seconds), c.gems) << c.seconds;
}

TEST(StoreUtil, pricesGoldRoundedToTheNearest) {
    struct Case {
        double amount;
        int gems;
    };
    const Case cases[] = {{-1, 0},         {0, 0},           {1, 1},           {100, 1},
                          {101, 1},        {212, 1},         {213, 2},         {1000, 5},
                          {5000, 14},      {10000, 25},      {10001, 25},      {50000, 69},
                          {100000, 125},   {100001, 125},    {500000, 336},    {1000000, 600},
                          {1000001, 600},  {5000000, 1667},  {8001000, 2467},  {8001001, 2468},
                          {8002000, 2472}, {10000000, 3333}, {16002000, 4934}, {100000000, 31001}};
    for (const Case& c : cases) EXPECT_EQ(StoreUtil::resourceToHardCurrency(c.amount), c.gems) << c.amount;
}

TEST(StoreUtil, countsStartedMinutesOfRest) {
    const struct {
        double ms;
        int gems;
    } cases[] = {{0, 0}, {1, 1}, {59999, 1}, {60000, 1}, {60001, 2}, {120000, 2}, {120001, 3}};
    for (const auto& c : cases) EXPECT_EQ(StoreUtil::restRestoreCost(c.ms), c.gems) << c.ms;
}
