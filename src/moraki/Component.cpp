#include "moraki/Component.h"

#include "moraki/Root.h"

void Component::config() {
    initialized = true;
    destroyed_ = false;
    if (startEnabled) enable();
}

void Component::enable() {
    // Whoever has left the scene stays off.
    if (enabled_ || !owner_ || !owner_->root()) return;
    start();
    enabled_ = true;
}

void Component::disable() {
    if (!enabled_) return;
    enabled_ = false;
    stop();
}

void Component::destroy() {
    onDestroy_ = true;
    disable();
    initialized = false;
    owner_ = nullptr;
    destroyed_ = true;
}

Behavior::~Behavior() {
    BehaviorUpdater::unlink(*this);
}

void Behavior::start() {
    owner()->root()->updater.add(*this);
}

void Behavior::stop() {
    // Whoever leaves the tree is switched off before.
    if (behaviorList_) owner()->root()->updater.remove(*this);
}
