#pragma once

#include "context/Context.h"

// The numbers on the buttons of the city: what waits for the player there. They are worked out when they are
// asked for.
class MarkerManager : public Service {
public:
    using Service::Service;

    int getAvailableBuildingInstances() const;  // that could be begun now
    int getUnreadBattleReportsCount() const;
    int getUnreadAnnouncementsCount() const;
    int getUnreadBattleReportsAndAnnouncements() const;  // at most 99
    int getUnclaimedAchievements() const;
};
