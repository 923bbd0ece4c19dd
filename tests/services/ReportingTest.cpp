/*
 * Sends logs and analytics to a WebServer in the same process and checks the requests that arrive
 * there. Sending goes through the loop, so the tests turn it until the expected number of requests
 * has come. Logger and constants are shared, so they are reset or loaded anew around the tests
 * that touch them.
 */
#include <gmock/gmock.h>

#include "platform/Driven.h"
#include "platform/Http.h"
#include "services/AnalyticsUtil.h"
#include "services/Constants.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/Kept.h"
#include "services/ShippingLoggerTarget.h"
#include "services/WebServer.h"

using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Not;
using testing::SizeIs;

namespace {

class LogShipping : public testing::Test {
protected:
    LogShipping() { theLogger().reset(); }
    ~LogShipping() override { theLogger().reset(); }

    // Builds the form field as it should arrive. It begins with its name, so together with the
    // field that follows it matches this number of lines and no other.
    static std::string lines(int count) {
        std::string all = "line";
        for (int i = 1; i < count; ++i) all += "\nline";
        return platform::formEncoded({{"log", all}});
    }
    static void write(ShippingLoggerTarget& target, int count) {
        for (int i = 0; i < count; ++i) target.write("line", nullptr, false);
    }
};

}  // namespace

TEST_F(LogShipping, sendsBatchesOneAfterTheOther) {
    WebServer server;
    const auto target = std::make_shared<ShippingLoggerTarget>(server.url);
    write(*target, 10);
    platform::theLoop().turn();
    EXPECT_THAT(server.requests(), SizeIs(0));

    // The eleventh line sends the first batch. The twelfth has to wait, and goes with the
    // thirteenth, whose last argument sends at once.
    write(*target, 1);
    write(*target, 1);
    target->initShippingVariables("77", 1'700'000'000'500);
    target->write("line", nullptr, true);
    ASSERT_TRUE(turnUntil([&] { return server.requests().size() == 2; }));
    const auto sent = server.requests();
    EXPECT_THAT(sent[0].body, HasSubstr(lines(11) + "&env=prod"));
    // This batch was made before the user was known, the next one after.
    EXPECT_THAT(sent[0].body, HasSubstr("user_id=-1000&"));
    EXPECT_THAT(sent[1].body, HasSubstr(lines(2) + "&env=prod"));
    // The 1'700'000'000'500 ms are sent as seconds, with the half rounded up.
    EXPECT_THAT(sent[1].body, HasSubstr("user_id=77&timestamp=1700000001&"));
}

TEST_F(LogShipping, cutsABatchBySizeToo) {
    WebServer server;
    const auto target = std::make_shared<ShippingLoggerTarget>(server.url, 10, 100);
    target->write(std::string(99, 'x'), nullptr, false);
    // Two lines are far from the limit of ten, so it is the size of 100 that sends them.
    target->write("y", nullptr, false);
    ASSERT_TRUE(turnUntil([&] { return server.requests().size() == 1; }));
}

TEST_F(LogShipping, goesOnAfterAFailureAndSaysSo) {
    WebServer server(500);
    const auto target = std::make_shared<ShippingLoggerTarget>(server.url, 1);
    // The target also serves the logger, so the complaint about a failed sending comes back to it
    // as one more line to ship.
    theLogger().addTarget(target);
    theLogger().enableContext(LoggerContexts::GAME);
    write(*target, 4);
    ASSERT_TRUE(turnUntil([&] { return server.requests().size() >= 3; }));
    EXPECT_THAT(server.requests()[2].body, HasSubstr("ErrorEvent%20when%20shipping%20logs"));
}

TEST(Analytics, sendsOnlyWhatIsSet) {
    const Kept kept;
    WebServer server;
    theConstants().TOLM_API_URL = server.url + "/api/v1/key";
    AnalyticsUtil::trackCustomEvent("Tutorial", {.st1 = "7"});
    ASSERT_TRUE(turnUntil([&] { return server.requests().size() == 1; }));
    const std::string line = server.requests()[0].line;
    EXPECT_THAT(line, MatchesRegex("GET /api/v1/key/evt/\\?.*"));
    // The data begins with {"device" in its encoded form.
    EXPECT_THAT(line, HasSubstr("n=Tutorial&st1=7&data=%7B%22device%22"));
    EXPECT_THAT(line, Not(HasSubstr("st2=")));
    EXPECT_THAT(line, HasSubstr("&s=" + AnalyticsUtil::getTrackingId()));
    EXPECT_THAT(AnalyticsUtil::getTrackingId(), MatchesRegex("-[0-9]+"));
    // Without the device nothing is left to put into data, so the field is missing altogether.
    AnalyticsUtil::trackCustomEvent("Quiet", {.withDevice = false});
    ASSERT_TRUE(turnUntil([&] { return server.requests().size() == 2; }));
    EXPECT_THAT(server.requests()[1].line, Not(HasSubstr("data=")));
    theConstants().load();
}

TEST(Analytics, requestsAPageEveryThirtySeconds) {
    WebServer server;
    theConstants().TOLM_API_URL = server.url;
    Driven driven;
    // Seventy calls, one driven second apart, are to bring two requests and not seventy.
    for (int i = 0; i < 70; ++i) {
        AnalyticsUtil::trackPageRequest();
        driven.clock.advance(1000);
    }
    ASSERT_TRUE(turnUntil([&] { return server.requests().size() == 2; }));
    EXPECT_THAT(server.requests()[0].line, HasSubstr("GET /pgr/?ts="));
    theConstants().load();
}
