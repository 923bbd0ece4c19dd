#pragma once

#include "context/Context.h"
#include "context/EventBus.h"
#include "platform/Loop.h"
#include "state/UserInfo.h"

class UserIdentificationManager;
class WebApi;

// Asks the player for a word in the app store: first after a day, then each time a day later than before, and
// never again after an answer that counts. The days are those of the web server, and where the player stands
// among them is kept with the settings.
class RateBoxManager : public Service {
public:
    using Service::Service;
    void start() override;

    // The answers. "Later" needs none: the next question is on its way already.
    void didRate();
    void willNeverRate();

private:
    void check();
    void sendLike();
    wire::ClientMiscDataRateBox& schedule();
    void upload();

    platform::Timer soon_{2000, 1};
    Connections connections_;
    Needs<EventBus> bus{this};
    Needs<UserInfo> user{this};
    Needs<UserIdentificationManager> account{this};
    Needs<WebApi> web{this};
};
