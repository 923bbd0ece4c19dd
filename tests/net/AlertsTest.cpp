#include "net/Alerts.h"

#include <gtest/gtest.h>

#include "base/PText.h"
#include "base/i18n.h"
#include "platform/Alert.h"
#include "platform/Device.h"
#include "platform/Driven.h"
#include "services/Constants.h"
#include "services/StartUpEvents.h"

// A server that refuses a player hangs up, too.
TEST(Alerts, leaveTheReasonInSight) {
    Context context;
    int restarts = 0;
    Connections connections;
    connections += context.get<EventBus>().listen(ApplicationEvent::RESTART, [&] { ++restarts; });
    Alerts& alerts = context.get<Alerts>();
    alerts.maintenance();
    alerts.disconnected();
    ASSERT_TRUE(platform::shownAlert());
    EXPECT_EQ(platform::shownAlert()->title, i18n("ui.native.maintenance.title"));
    platform::pressAlertButton(0);
    EXPECT_TRUE(turnUntil([&] { return restarts > 0; }));
    EXPECT_FALSE(platform::shownAlert());
    alerts.disconnected();
    EXPECT_TRUE(platform::shownAlert());
    platform::pressAlertButton(0);
    EXPECT_TRUE(turnUntil([&] { return restarts > 1; }));
}

// A button must lead somewhere.
TEST(Alerts, offerOnlyPagesThatThereAre) {
    const struct {
        const char *forum, *download;
        std::vector<std::string> underMaintenance, forAnUpdate;
        std::vector<std::string> visits;
    } cases[] = {
        {"", "", {"Reload"}, {"Okay"}, {}},
        {"varn",
         "https://varn.example",
         {"Forum", "Reload"},
         {"Download"},
         {"https://www.facebook.com/varn", "https://varn.example"}},
    };
    theTexts().installCoreTexts();
    theTexts().addLanguage(Languages::ENGLISH);
    theTexts().setActiveLanguageById(Languages::ENGLISH.id);
    std::vector<std::string> visits;
    platform::device::openUrlsWith([&](const std::string& url) { visits.push_back(url); });
    for (const auto& c : cases) {
        theConstants().FACEBOOK_APP_PAGE_ID = c.forum;
        theConstants().APP_URL_ANDROID = c.download;
        Context context;
        Alerts& alerts = context.get<Alerts>();
        const auto press = [](const std::vector<std::string>& buttons) {
            EXPECT_EQ(platform::shownAlert()->buttons, buttons);
            platform::pressAlertButton(0);
            EXPECT_TRUE(turnUntil([] { return !platform::shownAlert(); }));
            platform::theLoop().turn();
        };
        visits.clear();
        alerts.maintenance();
        press(c.underMaintenance);
        alerts.updateRequired();
        press(c.forAnUpdate);
        EXPECT_EQ(visits, c.visits);
    }
    platform::device::openUrlsWith(nullptr);
    theConstants().load();
}
