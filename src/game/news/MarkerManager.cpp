#include "game/news/MarkerManager.h"

#include <algorithm>

#include "game/buildings/HomeBuildingManager.h"
#include "game/news/AnnouncementManager.h"
#include "game/news/BattleReportManager.h"
#include "game/news/LastSeen.h"

int MarkerManager::getAvailableBuildingInstances() const {
    int free = 0;
    for (const BuildingTypeDIO* type : domain->getBuildings()) {
        const auto counts = city->basic.buildingTypes.find(type->id);
        if (counts != city->basic.buildingTypes.end() &&
            CityRules::canBegin(buildings->constructionRequirements(*type)))
            free += counts->second.maxInstanceCount - counts->second.currentInstanceCount;
    }
    return free;
}

int MarkerManager::getUnreadBattleReportsCount() const {
    return reports->unreadCount();
}
int MarkerManager::getUnreadAnnouncementsCount() const {
    return countUnread(ConfigFileNameUtil::KEY_LAST_SEEN_ANNOUNCEMENT_ID, announcements->announcements(),
                       [](const wire::Announcement&) { return true; });
}
int MarkerManager::getUnreadBattleReportsAndAnnouncements() const {
    return std::min(99, getUnreadBattleReportsCount() + getUnreadAnnouncementsCount());
}
int MarkerManager::getUnclaimedAchievements() const {
    return static_cast<int>(std::ranges::count_if(user->achievements, [](const auto& family) {
        return family.second.state == AchievementStateType::UNCLAIMED;
    }));
}
