#include "data/StoreUtil.h"

#include <gtest/gtest.h>

TEST(StoreUtil, pricesTimeRoundedDown) {
    struct Case {
        double seconds;
        int gems;
    };
    const Case cases[] = {{-5, 0},       {0, 0},         {0.5, 1},       {60.5, 1},    {247, 2},
                          {3599, 19},    {3600, 20},     {43200, 134},   {86399, 259}, {86400, 260},
                          {604799, 999}, {604800, 1000}, {1209600, 1863}};
    for (const Case& c : cases) EXPECT_EQ(StoreUtil::timeToHardCurrency(c.seconds), c.gems) << c.seconds;
}

TEST(StoreUtil, pricesGoldRoundedToTheNearest) {
    struct Case {
        double amount;
        int gems;
    };
    const Case cases[] = {
        {-1, 0},         {0, 0},          {1, 1},          {100, 1},         {212, 1},
        {213, 2},        {5000, 14},      {100001, 125},   {500000, 336},    {1000001, 600},
        {8001000, 2467}, {8001001, 2468}, {8002000, 2472}, {16002000, 4934}, {100000000, 31001}};
    for (const Case& c : cases) EXPECT_EQ(StoreUtil::resourceToHardCurrency(c.amount), c.gems) << c.amount;
}

TEST(StoreUtil, countsStartedMinutesOfRest) {
    EXPECT_EQ(StoreUtil::restRestoreCost(0), 0);
    EXPECT_EQ(StoreUtil::restRestoreCost(59999), 1);
    EXPECT_EQ(StoreUtil::restRestoreCost(120000), 2);
    EXPECT_EQ(StoreUtil::restRestoreCost(120001), 3);
}
