/*
 * Drives a scene frame by frame: replaces a worn-out clock, runs the updates, then closes the pass
 * on the clock it began with. A repeated error line is written only once.
 */
#include "moraki/Root.h"

#include "base/Clock.h"
#include "base/Log.h"
#include "moraki/FpsSync.h"

Root::Root(Clock* clock) : clock_(clock), sync_(std::make_shared<FpsSync>(FPS, *this)) {
    root_ = this;
}

Root::~Root() {
    if (!isDestroyed()) Entity::destroy();
}

Clock& Root::clock() const {
    return clock_ ? *clock_ : theClock();
}

void Root::update() {
    const BurialRest rest;
    if (sync_->isWornOut()) useSync(std::make_shared<FpsSync>(FPS, *this));
    // The pass may end with another clock, or without a scene.
    const std::shared_ptr<Entity> self = weak_from_this().lock();
    const std::shared_ptr<FpsSync> clock = sync_;
    updater.updateAll();
    clock->passEnded();
}

void Root::useSync(std::shared_ptr<FpsSync> sync) {
    const std::shared_ptr<FpsSync> old = std::exchange(sync_, std::move(sync));
    // With the old clock at 500 and the new one at 0 the shift is −500: a moment at 560 becomes
    // 60, still 60 away.
    moveMoments(sync_->lastRealTime - old->lastRealTime, sync_->currentGameTime - old->currentGameTime);
    bury(old);
}

void Root::onError(std::exception_ptr error, const std::string& text) {
    std::string line = text;
    // Rethrowing gives access to the error's text, so the pointer must not be null. Anything but a
    // std::exception leaves the line as it is.
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        line += std::string(": ") + e.what();
    } catch (...) {
    }
    traceOnce(line);
}

void Root::traceOnce(const std::string& line) {
    if (reported_.insert(line).second) trace(line);
}
