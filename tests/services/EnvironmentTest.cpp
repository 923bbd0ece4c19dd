/*
 * Checks how a stage is sized from a screen, how a device id is matched and remembered, and how
 * parameters and repeated errors are handled. Constants and clock are shared by the whole process,
 * so tests that change them put them back at the end.
 */
#include "services/Environment.h"

#include <gtest/gtest.h>

#include "base/Clock.h"
#include "services/Constants.h"
#include "services/DocumentConfiguration.h"
#include "services/Kept.h"

TEST(Environment, sizesTheStageByTheShapeOfTheScreen) {
    const struct {
        Size screen, stage;
        double oneDp;
    } cases[] = {
        {{1280, 720}, {1136, 639}, 1.126761}, {{720, 1280}, {852, 1514.667}, 0.845070},
        {{2048, 1536}, {852, 639}, 2.403756}, {{1136, 640}, {1136, 640}, 1},
        {{800, 480}, {1065, 639}, 0.751174},  {{1280, 1024}, {852, 681.6}, 1.502347},
    };
    // Height and oneDp follow from the width chosen: 1280 / 1136 = 1.126761, and 720 / 1.126761 =
    // 639. The table holds rounded numbers, hence the tolerances.
    for (const auto& c : cases) {
        Environment environment;
        environment.setStageSize(c.screen);
        EXPECT_EQ(environment.stageWidthDp, c.stage.width);
        EXPECT_NEAR(environment.stageHeightDp, c.stage.height, 1e-3);
        EXPECT_NEAR(environment.ONE_DP, c.oneDp, 1e-6);
    }
}

TEST(Environment, knowsDevelopersAndRemembersTheDevice) {
    const Kept kept;
    theConstants().DEVELOPERS = "0aa1 0bb2";
    EXPECT_EQ(Environment().getDeviceIdValue(), std::nullopt);

    Environment stranger, developer;
    // The beginning of a listed id is no match, while a whole one matches in capitals too.
    stranger.setDeviceId("0AA");
    EXPECT_FALSE(stranger.isDeveloper);
    developer.setDeviceId("0BB2");
    EXPECT_TRUE(developer.isDeveloper);

    // The id comes back from the disk, but being a developer is settled only by setDeviceId().
    const Environment nextRun;
    EXPECT_EQ(nextRun.getDeviceIdValue(), "0BB2");
    EXPECT_FALSE(nextRun.isDeveloper);
    theConstants().load();
}

TEST(DocumentConfiguration, beginsWithTheTwoAddresses) {
    DocumentConfiguration configuration;
    EXPECT_EQ(configuration.getParameter("webapi"), theConstants().WEB_API_END_POINT_URL);
    EXPECT_TRUE(configuration.hasParameter("logShippingUrl"));
    EXPECT_FALSE(configuration.hasParameter("serverPort"));

    // An empty value still counts as present; it takes deleteParameter() to be rid of it.
    configuration.setParameter("serverPort", "");
    EXPECT_TRUE(configuration.hasParameter("serverPort"));
    configuration.deleteParameter("serverPort");
    EXPECT_EQ(configuration.getParameter("serverPort"), std::nullopt);
}

TEST(DocumentConfiguration, reportsAnErrorOnceASecondAndAHundredTimesAtMost) {
    DrivenClock clock;
    useClock(&clock);
    DocumentConfiguration configuration;
    EXPECT_EQ(configuration.amountToReport("Road"), 1);
    clock.advance(999);
    EXPECT_EQ(configuration.amountToReport("Road"), 0);
    EXPECT_EQ(configuration.amountToReport("Bridge"), 1);
    clock.advance(1);
    // One for this error and one for the error held back at 999 ms. That makes three reported, and
    // the 97 turns below bring it to 100, after which no waiting helps.
    EXPECT_EQ(configuration.amountToReport("Road"), 2);
    for (int i = 4; i <= 100; ++i) {
        clock.advance(1000);
        EXPECT_EQ(configuration.amountToReport("Road"), 1);
    }
    clock.advance(100'000);
    EXPECT_EQ(configuration.amountToReport("Road"), 0);
    useClock(nullptr);
}
