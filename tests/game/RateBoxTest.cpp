/*
 * Plays weeks of visits to the game and notes on which days the player is asked for a rating. The
 * status event brings the server's time to the RateBoxManager, a question shows itself as a SHOW
 * event, and the listener answers it on the spot. The first test counts days, store visits and
 * settings uploads; the second checks the way by web page instead of app store.
 */
#include <gtest/gtest.h>

#include "game/phone/RateBoxManager.h"
#include "game/session/UserSettings.h"
#include "platform/Device.h"
#include "platform/Driven.h"
#include "services/Constants.h"
#include "state/StateEvents.h"
#include "ui/windows/WindowParams.h"

namespace {

struct WithAnAppStore : platform::device::Services {
    bool isSupported(platform::device::Service) const override { return true; }
    // The comparison adds 1 only for the id that the test has set, so a visit with another id
    // would be missing from the count.
    void openRatingPage(const std::string& appId) override { visits += appId == "varn"; }
    int visits = 0;
};

}  // namespace

TEST(RateBox, asksOnGrowingDaysUntilItIsAnswered) {
    const auto phone = std::make_shared<WithAnAppStore>();
    platform::device::useServices(phone);
    theConstants().APP_ID_ANDROID = "varn";
    // The gaps grow by one day: 1, then 3, 6, 10, and so on to 36. A ninth question would fall on
    // day 45, still within the 60 days played, so the list also shows that the questions end after
    // the eighth.
    const struct {
        const char* what;
        std::function<void(RateBoxManager&)> thirdAnswer;
        std::vector<int> days;
        int visits;
    } cases[] = {
        {"later", [](RateBoxManager&) {}, {1, 3, 6, 10, 15, 21, 28, 36}, 0},
        {"yes", [](RateBoxManager& manager) { manager.didRate(); }, {1, 3, 6}, 1},
        {"never", [](RateBoxManager& manager) { manager.willNeverRate(); }, {1, 3, 6}, 0},
    };
    for (const auto& c : cases) {
        Driven time;
        Context context;
        std::vector<int> days;
        Connections connections;
        int day = 0, uploads = 0;
        connections += context.get<EventBus>().listen(WindowEvent::SHOW, [&] {
            // The answer is given from inside the event that shows the window, so the manager must
            // bear being called while that event is still on its way.
            days.push_back(day);
            if (days.size() == 3) c.thirdAnswer(context.get<RateBoxManager>());
        });
        connections +=
            context.get<EventBus>().listen(WebUserSettingsEvent::USER_SETTINGS_UPDATED, [&] { ++uploads; });
        phone->visits = 0;
        // The result is dropped, since the call is only there to have the manager in place before
        // the first status arrives.
        context.get<RateBoxManager>();

        const auto comeHome = [&](int webServerTime) {
            context.get<UserInfo>().webServerTimestamp = webServerTime;
            context.get<EventBus>().dispatch(ModelUpdateEvent::STATUS_UPDATED);
            time.play(2500, 100);
        };
        comeHome(0);
        EXPECT_EQ(uploads, 1) << "also if the server has not told the time";
        // Each day has two visits, 86,399 seconds apart, and may bring one question at most. The
        // start lies 6,400 seconds after a multiple of 86,400, so counting by calendar would let
        // the first evening pass for day 1; the expected lists need days counted from the start.
        for (; day < 60; ++day) {
            comeHome(1'000'000'000 + day * 86'400);
            comeHome(1'000'000'000 + day * 86'400 + 86'399);
        }
        EXPECT_EQ(days, c.days) << c.what;
        EXPECT_EQ(phone->visits, c.visits) << c.what;
        EXPECT_GT(uploads, static_cast<int>(days.size())) << c.what;
    }
    // Services and constants are shared by the whole process, so they are put back for the tests
    // that follow.
    platform::device::useServices(nullptr);
    theConstants().load();
}

// A desktop has no app store, but the game may have a page.
TEST(RateBox, sendsADesktopToThePageOfTheGame) {
    for (const char* page : {"", "https://varn.example"}) {
        theConstants().APP_URL_ANDROID = page;
        std::string visited;
        platform::device::openUrlsWith([&](const std::string& url) { visited = url; });
        Driven time;
        Context context;
        int questions = 0;
        Connections connections;
        connections += context.get<EventBus>().listen(WindowEvent::SHOW, [&] {
            ++questions;
            context.get<RateBoxManager>().didRate();
        });
        context.get<RateBoxManager>();
        // The first time only sets the start of the count, and the second, one day later, is when
        // a question can be due.
        for (int day = 1; day < 4; ++day) {
            context.get<UserInfo>().webServerTimestamp = day * 86'400;
            context.get<EventBus>().dispatch(ModelUpdateEvent::STATUS_UPDATED);
            time.play(2500, 100);
        }
        EXPECT_EQ(questions, *page ? 1 : 0);
        EXPECT_EQ(visited, page);
    }
    platform::device::openUrlsWith(nullptr);
    theConstants().load();
}
