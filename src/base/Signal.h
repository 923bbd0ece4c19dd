#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "base/Connection.h"

// The plain signal of controls, screens and start-up. Handlers run in the order of adding. One that is added
// during a dispatch waits for the next, one that is disconnected is no longer called. The simulation has a
// signal of its own, with stricter rules: SimulationSignal.
template <class... Args>
class Signal {
public:
    using Handler = std::function<void(Args...)>;

    Connection add(Handler handler) { return insert(std::move(handler), false); }
    Connection addOnce(Handler handler) { return insert(std::move(handler), true); }
    void removeAll() {
        for (auto& listener : listeners_) listener->connected = false;
        if (*depth_ == 0) dropDisconnected(listeners_);  // else the running dispatch would lose its place
    }

    void dispatch(Args... args) {
        if (listeners_.empty()) return;
        // By index and holding each listener: a handler may add others, or destroy the signal's owner.
        std::shared_ptr<bool> alive = alive_;
        const std::size_t count = listeners_.size();
        ++*depth_;
        struct Leave {
            std::shared_ptr<int> depth;
            ~Leave() { --*depth; }
        } leave{depth_};
        for (std::size_t i = 0; i < count && *alive && i < listeners_.size(); ++i) {
            std::shared_ptr<Listener> listener = listeners_[i];
            if (!listener->connected) continue;
            if (listener->once) listener->connected = false;
            listener->handler(args...);
        }
        if (*alive && *depth_ == 1) dropDisconnected(listeners_);
    }
    void operator()(Args... args) { dispatch(args...); }

    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal() { *alive_ = false; }

private:
    struct Listener : Connection::Listener {
        Handler handler;
        bool once = false;
    };
    Connection insert(Handler handler, bool once) {
        if (*depth_ == 0 && listeners_.size() == listeners_.capacity()) dropDisconnected(listeners_);
        auto listener = std::make_shared<Listener>();
        listener->handler = std::move(handler);
        listener->once = once;
        listeners_.push_back(listener);
        return Connection(std::weak_ptr<Connection::Listener>(listener));
    }

    std::vector<std::shared_ptr<Listener>> listeners_;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    std::shared_ptr<int> depth_ = std::make_shared<int>(0);
};
