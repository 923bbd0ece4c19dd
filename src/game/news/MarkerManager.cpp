#include "game/news/MarkerManager.h"

#include <algorithm>

#include "game/buildings/HomeBuildingManager.h"
#include "game/news/AnnouncementManager.h"
#include "game/news/BattleReportManager.h"
#include "game/news/LastSeen.h"
#include "state/UserInfo.h"

int MarkerManager::getAvailableBuildingInstances() const {
    if (!buildings->hasIdleWorker()) return 0;
    int free = 0;
    for (const auto& [type, count] : city->basic.buildingTypes)
        free += std::max(0, count.maxInstanceCount - count.currentInstanceCount);
    return free;
}

int MarkerManager::getUnreadBattleReportsCount() const {
    return reports->unreadCount();
}
int MarkerManager::getUnreadAnnouncementsCount() const {
    return countUnread(ConfigFileNameUtil::KEY_LAST_SEEN_ANNOUNCEMENT_ID, announcements->announcements());
}
int MarkerManager::getUnreadBattleReportsAndAnnouncements() const {
    return std::min(99, getUnreadBattleReportsCount() + getUnreadAnnouncementsCount());
}
int MarkerManager::getUnclaimedAchievements() const {
    return static_cast<int>(std::ranges::count_if(user->achievements, [](const auto& family) {
        return family.second.state == AchievementStateType::UNCLAIMED;
    }));
}
