/*
 * Calls Alerts as the network code would and presses the buttons of the platform's alert to see
 * what follows, a RESTART event or a visited page. Closing and restarting happen in the event
 * loop, so the tests turn it until the expected state is there. Services, link opener and
 * constants are global and are put back at the end.
 */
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
    // Comes while the first alert is still open and must not replace it. Once that one is closed,
    // the same call shows an alert of its own.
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
    // An empty setting takes its button away. Button 0 is pressed in both alerts, so visits lists
    // the forum first and the download after it; Reload and Okay visit nothing.
    const struct {
        const char *forum, *download;
        bool hasForumsApp;
        std::vector<std::string> underMaintenance, forAnUpdate;
        std::vector<std::string> visits;
    } cases[] = {
        {"", "", true, {"Reload"}, {"Okay"}, {}},
        {"varn",
         "https://varn.example",
         false,
         {"Forum", "Reload"},
         {"Download"},
         {"https://www.facebook.com/varn", "https://varn.example"}},
        {"varn",
         "https://varn.example",
         true,
         {"Forum", "Reload"},
         {"Download"},
         {"fb://page/varn", "https://varn.example"}},
    };
    theTexts().installCoreTexts();
    theTexts().addLanguage(Languages::ENGLISH);
    theTexts().setActiveLanguageById(Languages::ENGLISH.id);
    // Static, because a member function of a local class cannot use the automatic variables around
    // it. Both ways of opening a link write here.
    static std::vector<std::string> visits;
    struct Phone : platform::device::Services {
        bool openLink(const std::string& link) override {
            visits.push_back(link);
            return true;
        }
    };
    platform::device::openUrlsWith([&](const std::string& url) { visits.push_back(url); });
    for (const auto& c : cases) {
        platform::device::useServices(c.hasForumsApp ? std::make_shared<Phone>() : nullptr);
        // Set before the Context is made, so each case gets Alerts that know only its own pages.
        theConstants().FACEBOOK_APP_PAGE_ID = c.forum;
        theConstants().APP_URL_ANDROID = c.download;
        Context context;
        Alerts& alerts = context.get<Alerts>();
        const auto press = [](const std::vector<std::string>& buttons) {
            EXPECT_EQ(platform::shownAlert()->buttons, buttons);
            platform::pressAlertButton(0);
            EXPECT_TRUE(turnUntil([] { return !platform::shownAlert(); }));
            // One more turn for whatever the button has set off after the alert closed.
            platform::theLoop().turn();
        };
        visits.clear();
        alerts.maintenance();
        press(c.underMaintenance);
        alerts.updateRequired();
        press(c.forAnUpdate);
        EXPECT_EQ(visits, c.visits);
    }
    platform::device::useServices(nullptr);
    platform::device::openUrlsWith(nullptr);
    theConstants().load();
}
