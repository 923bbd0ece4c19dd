#pragma once

#include <memory>
#include <string>

#include "context/Context.h"
#include "context/EventBus.h"
#include "platform/Loop.h"

class UserIdentificationManager;
class WebApi;

// Tells the web API where notices for this device go to, once in each run.
class PushwireManager : public Service {
public:
    using Service::Service;
    void start() override;

private:
    void checkToken();
    void send();

    std::string token_;
    bool isSent_ = false;
    platform::Timer soon_{2000, 1};
    Connections connections_;
    Needs<EventBus> bus{this};
    Needs<UserIdentificationManager> account{this};
    Needs<WebApi> web{this};
};
