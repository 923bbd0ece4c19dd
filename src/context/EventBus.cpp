#include "context/EventBus.h"

Connection EventBus::insert(std::string_view name, std::type_index payload, Handler handler, bool once) {
    auto found = channels_.find(name);
    if (found == channels_.end()) {
        auto channel = std::make_unique<Channel>(Channel{std::string(name), {}, 0});
        const std::string_view key = channel->name;
        found = channels_.emplace(key, std::move(channel)).first;
    }
    Channel& channel = *found->second;
    auto listener = std::make_shared<Listener>(payload);
    listener->handler = std::move(handler);
    listener->once = once;
    if (channel.dispatches == 0) dropDisconnected(channel.listeners);
    channel.listeners.push_back(listener);
    return Connection(std::weak_ptr<Connection::Listener>(listener));
}

void EventBus::send(std::string_view name, std::type_index payload, const void* content) {
    const auto found = channels_.find(name);
    if (found == channels_.end()) return;
    Channel& channel = *found->second;

    ++channel.dispatches;
    struct Leave {
        Channel& channel;
        ~Leave() {
            if (--channel.dispatches == 0) dropDisconnected(channel.listeners);
        }
    } leave{channel};
    // By index: listeners are only appended while a dispatch runs, and swept out afterwards.
    const std::size_t count = channel.listeners.size();
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Listener> listener = channel.listeners[i];
        if (!listener->connected || listener->payload != payload) continue;
        if (listener->once) listener->connected = false;
        listener->handler(content);
    }
}
