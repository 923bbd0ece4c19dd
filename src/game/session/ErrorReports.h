#pragma once

#include "context/Context.h"
#include "context/EventBus.h"
#include "platform/Loop.h"
#include "services/DocumentConfiguration.h"

class GameRootHolder;
class UserIdentificationManager;
class WebApi;

// Tells the web API what nobody caught, in the game or on the scene: each kind of error once a second at the
// most, with the number that came meanwhile, and no more after a hundred.
class ErrorReports : public Service {
public:
    using Service::Service;
    void start() override;

private:
    void send(const platform::UncaughtError& error);

    Connections connections_;
    Needs<DocumentConfiguration> configuration{this};
    Needs<EventBus> bus{this};
    Needs<GameRootHolder> root{this};
    Needs<UserIdentificationManager> account{this};
    Needs<WebApi> web{this};
};
