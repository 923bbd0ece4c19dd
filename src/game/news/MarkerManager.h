#pragma once

#include "context/Context.h"

struct CityInfo;
struct UserInfo;
class AnnouncementManager;
class BattleReportManager;
class HomeBuildingManager;

// The numbers on the buttons of the city: what waits for the player there. They are worked out when they are
// asked for.
class MarkerManager : public Service {
public:
    using Service::Service;

    int getAvailableBuildingInstances() const;  // none while the builder is busy
    int getUnreadBattleReportsCount() const;
    int getUnreadAnnouncementsCount() const;
    int getUnreadBattleReportsAndAnnouncements() const;  // at most 99
    int getUnclaimedAchievements() const;

private:
    Needs<CityInfo> city{this};
    Needs<HomeBuildingManager> buildings{this};
    Needs<BattleReportManager> reports{this};
    Needs<AnnouncementManager> announcements{this};
    Needs<UserInfo> user{this};
};
