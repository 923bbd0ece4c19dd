#pragma once

#include <deque>
#include <utility>

#include "base/SimulationSignal.h"
#include "moraki/BaseInteract.h"
#include "moraki/Component.h"
#include "moraki/GameRoot.h"

// Moves of the camera, one after the other. Each ends with disable(), and the next one begins at once. A drag
// of the player ends all of them.
template <class Leg>
class QueuedPan : public Behavior {
public:
    QueuedPan() { startEnabled = false; }

    bool userCanDisable = true;
    SimulationSignal<> panningFinished;  // none is left, however it came

    void enable() override {
        if (!legs_.empty()) Behavior::enable();
    }
    void reset() override {
        legs_.clear();
        disable();
    }
    void bind() override {
        root_ = &GameRoot::of(*owner());
        viewport_ = root_->viewport;
    }
    void destroy() override {
        reset();
        Behavior::destroy();
    }

protected:
    virtual void begin(const Leg& leg) = 0;

    void addLeg(Leg leg) {
        legs_.push_back(std::move(leg));
        if (userCanDisable && !std::exchange(hooked_, true))
            root_->userInteract->moveDrag.add(this, [this] { dragged(); });
        enable();
    }
    void start() override {
        const Leg leg = legs_.front();
        legs_.pop_front();
        begin(leg);
        Behavior::start();
    }
    void stop() override {
        Behavior::stop();
        if (!legs_.empty()) return enable();
        unhook();
        panningFinished.dispatch();
    }

    GameRoot* root_ = nullptr;
    Viewport* viewport_ = nullptr;

private:
    void dragged() {
        unhook();
        reset();
    }
    void unhook() {
        if (std::exchange(hooked_, false)) root_->userInteract->moveDrag.remove(this);
    }

    std::deque<Leg> legs_;
    bool hooked_ = false;
};
