#include "game/session/GameTickTimer.h"

#include "base/Log.h"
#include "state/StateEvents.h"

GameTickTimer::GameTickTimer(Context& context) : ContextMember(context) {
    timer_.tick.add([this] { bus->dispatch(GameTickEvent::TICK, {timeDifference_}); });
    connections_ += context.ending.add([this] { timer_.stop(); });
}

void GameTickTimer::configure(double timeDifferenceFromServer) {
    if (isConfigured_) log(LoggerContexts::GAME, "GameTickTimer.configure, game is already configured!");
    if (isRunning())
        log(LoggerContexts::GAME,
            "GameTickTimer.configure, game tick timer can not be configured while it is running!");
    timeDifference_ = timeDifferenceFromServer;
    isConfigured_ = true;
}

void GameTickTimer::start() {
    if (isRunning())
        return log(LoggerContexts::GAME, "GameTickTimer.start, game tick timer is already running!");
    if (!isConfigured_)
        return log(LoggerContexts::GAME,
                   "GameTickTimer.start, game tick timer can not be started before it is configured!");
    timer_.reset();
    timer_.start();
}

void GameTickTimer::stop() {
    if (!isRunning())
        return log(LoggerContexts::GAME, "GameTickTimer.stop, game tick timer is already stopped!");
    timer_.stop();
}
