#include "net/Alerts.h"

#include <gtest/gtest.h>

#include "base/i18n.h"
#include "platform/Alert.h"
#include "platform/Driven.h"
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
    platform::pressAlertButton(1);
    EXPECT_TRUE(turnUntil([&] { return restarts > 0; }));
    EXPECT_FALSE(platform::shownAlert());
    alerts.disconnected();
    EXPECT_TRUE(platform::shownAlert());
    platform::pressAlertButton(0);
    EXPECT_TRUE(turnUntil([&] { return restarts > 1; }));
}
