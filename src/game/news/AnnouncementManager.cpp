#include "game/news/AnnouncementManager.h"

#include "game/news/LastSeen.h"
#include "net/WebApi.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "state/StateEvents.h"

void AnnouncementManager::getAnnouncements() {
    const auto receive = [this](const wire::GetAnnouncementsResponseMessage* answer) {
        if (!answer || answer->resultCode != wire::ResultCodes::RESULT_SUCCESS) return;
        announcements_.assign(answer->announcements.rbegin(), answer->announcements.rend());
        bus->dispatch(ModelUpdateEvent::ANNOUNCEMENTS_UPDATED);
    };
    web->post<wire::GetAnnouncementsResponseMessage>(wire::GetAnnouncementsMessage{}, receive);
}

void AnnouncementManager::updateReadAnnouncementId() {
    rememberLastSeen(ConfigFileNameUtil::KEY_LAST_SEEN_ANNOUNCEMENT_ID, announcements_);
}
