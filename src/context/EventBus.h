#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/Connection.h"

// For events that say all by happening.
struct NoPayload {};

// Ties the text of an event type to what comes with it, so that a wrong listener does not compile. One text
// with another payload is another event.
template <class Payload = NoPayload>
struct EventType {
    std::string_view name;
    constexpr explicit EventType(std::string_view text) : name(text) {}
};

// An event that waits to be sent, as often as needed: a prompt holds one for each of its buttons.
class PreparedEvent {
public:
    PreparedEvent() = default;
    template <class Payload>
    PreparedEvent(const EventType<Payload>& type, std::type_identity_t<Payload> payload = {});

    std::string_view name() const { return name_; }
    void dispatchOn(class EventBus& bus) const {
        if (send_) send_(bus);
    }

private:
    std::string_view name_;
    std::function<void(class EventBus&)> send_;
};

// The one road for news and wishes. dispatch() returns when every listener has run, in the order of adding; a
// listener that comes during a dispatch waits for the next one, one that goes is skipped. An error leaves
// dispatch() and the listeners behind the failing one are not called. An event without listeners is dropped.
class EventBus {
public:
    template <class Payload>
    void dispatch(const EventType<Payload>& type, const std::type_identity_t<Payload>& payload = {}) {
        send(type.name, typeid(Payload), &payload);
    }
    void dispatch(const PreparedEvent& event) { event.dispatchOn(*this); }

    // The handler takes the payload, or nothing.
    template <class Payload, class Handler>
    Connection listen(const EventType<Payload>& type, Handler handler) {
        return insert(type.name, typeid(Payload), erased<Payload>(std::move(handler)), false);
    }
    template <class Payload, class Handler>
    Connection listenOnce(const EventType<Payload>& type, Handler handler) {
        return insert(type.name, typeid(Payload), erased<Payload>(std::move(handler)), true);
    }

private:
    using Handler = std::function<void(const void*)>;
    struct Listener : Connection::Listener {
        explicit Listener(std::type_index type) : payload(type) {}
        std::type_index payload;
        Handler handler;
        bool once = false;
    };
    struct Channel {
        std::string name;
        std::vector<std::shared_ptr<Listener>> listeners;
        int dispatches = 0;
    };

    template <class Payload, class F>
    static Handler erased(F handler) {
        return [handler = std::move(handler)](const void* payload) mutable {
            if constexpr (std::is_invocable_v<F&, const Payload&>)
                handler(*static_cast<const Payload*>(payload));
            else
                handler();
        };
    }
    Connection insert(std::string_view name, std::type_index payload, Handler handler, bool once);
    void send(std::string_view name, std::type_index payload, const void* content);

    // The key views the channel's own name.
    std::unordered_map<std::string_view, std::unique_ptr<Channel>> channels_;
};

template <class Payload>
PreparedEvent::PreparedEvent(const EventType<Payload>& type, std::type_identity_t<Payload> payload)
    : name_(type.name),
      send_([type, payload = std::move(payload)](EventBus& bus) { bus.dispatch(type, payload); }) {}
