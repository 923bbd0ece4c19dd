#include "game/news/MarkerManager.h"

#include <algorithm>

#include "game/news/AnnouncementManager.h"
#include "game/news/BattleReportManager.h"
#include "game/news/LastSeen.h"
#include "state/CityInfo.h"
#include "state/UserInfo.h"

int MarkerManager::getAvailableBuildingInstances() const {
    const CityInfo& city = context().get<CityInfo>();
    if (!city.home.buildingUpgradeJobs.empty()) return 0;  // the builder is busy
    int free = 0;
    for (const auto& [id, type] : city.basic.buildingTypes)
        free += type.maxInstanceCount - type.currentInstanceCount;
    return free;
}

int MarkerManager::getUnreadBattleReportsCount() const {
    return countUnread(ConfigFileNameUtil::KEY_LAST_SEEN_BATTLE_REPORT_ID,
                       context().get<BattleReportManager>().battleReports());
}
int MarkerManager::getUnreadAnnouncementsCount() const {
    return countUnread(ConfigFileNameUtil::KEY_LAST_SEEN_ANNOUNCEMENT_ID,
                       context().get<AnnouncementManager>().announcements());
}
int MarkerManager::getUnreadBattleReportsAndAnnouncements() const {
    return std::min(99, getUnreadBattleReportsCount() + getUnreadAnnouncementsCount());
}
int MarkerManager::getUnclaimedAchievements() const {
    return static_cast<int>(std::ranges::count_if(
        context().get<UserInfo>().achievements,
        [](const auto& family) { return family.second.state == AchievementStateType::UNCLAIMED; }));
}
