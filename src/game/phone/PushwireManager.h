#pragma once

#include <memory>
#include <string>

#include "context/Context.h"
#include "context/EventBus.h"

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
    Connections connections_;
    Needs<EventBus> bus{this};
    Needs<UserIdentificationManager> account{this};
    Needs<WebApi> web{this};
};
