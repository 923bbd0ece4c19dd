#pragma once

#include <vector>

#include "context/Context.h"
#include "wire/SupportMessages.h"

class EventBus;
class WebApi;

// What the makers of the game tell everybody, as pictures in the inbox.
class AnnouncementManager : public Service {
public:
    using Service::Service;

    const std::vector<wire::Announcement>& announcements() const {
        return announcements_;
    }  // the newest first
    void getAnnouncements();
    // The player has seen them all.
    void updateReadAnnouncementId();

private:
    std::vector<wire::Announcement> announcements_;
    Needs<EventBus> bus{this};
    Needs<WebApi> web{this};
};
