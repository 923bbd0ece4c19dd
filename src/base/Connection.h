#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

// One handler's place in a signal or on the event bus. Dropping the handle leaves the handler where it is;
// disconnect() takes it out, also while it is being called.
class Connection {
public:
    struct Listener {
        bool connected = true;
    };

    Connection() = default;
    explicit Connection(std::weak_ptr<Listener> listener) : listener_(std::move(listener)) {}

    void disconnect() {
        if (auto listener = listener_.lock()) listener->connected = false;
        listener_.reset();
    }
    bool isConnected() const {
        auto listener = listener_.lock();
        return listener && listener->connected;
    }

private:
    std::weak_ptr<Listener> listener_;
};

// Takes those that have been disconnected out of a list of listeners. What they held is let go when the list
// is in order again: its end may add others.
template <class Listener>
void dropDisconnected(std::vector<std::shared_ptr<Listener>>& listeners) {
    const auto hasGone = [](const auto& listener) { return !listener->connected; };
    if (std::none_of(listeners.begin(), listeners.end(), hasGone)) return;
    std::vector<std::shared_ptr<Listener>> gone;
    std::erase_if(listeners, [&](auto& listener) {
        if (!hasGone(listener)) return false;
        gone.push_back(std::move(listener));
        return true;
    });
}

// Connections that end together, with their holder at the latest.
class Connections {
public:
    Connections() = default;
    Connections(const Connections&) = delete;
    Connections& operator=(const Connections&) = delete;
    ~Connections() { disconnectAll(); }

    void operator+=(Connection connection) { all_.push_back(std::move(connection)); }
    void disconnectAll() {
        life_.reset();
        for (Connection& connection : std::exchange(all_, {})) connection.disconnect();
    }
    // Ends when they are disconnected. See Owner.
    std::weak_ptr<const void> life() const {
        if (!life_) life_ = std::make_shared<bool>();
        return life_;
    }

private:
    std::vector<Connection> all_;
    mutable std::shared_ptr<bool> life_;  // made when somebody asks
};
