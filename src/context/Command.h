#pragma once

#include <memory>
#include <string_view>
#include <typeindex>

#include "context/Context.h"
#include "context/EventBus.h"

// One verb, run once for one event: execute() or execute(payload). It goes when execute() returns, unless
// something that it waits for holds keepAlive().
class PCommand : public ContextMember, public std::enable_shared_from_this<PCommand> {
public:
    using ContextMember::ContextMember;

protected:
    template <class Payload>
    void dispatch(const EventType<Payload>& type, const std::type_identity_t<Payload>& payload = {}) {
        bus->dispatch(type, payload);
    }
    std::shared_ptr<PCommand> keepAlive() { return shared_from_this(); }

    Needs<EventBus> bus{this};
};

// Which event runs which command. Commands and other listeners of one event stand in one queue, so a command
// bound at start-up runs before every view hears of the event.
class CommandMap : public Service {
public:
    using Service::Service;

    template <class Command, class Payload>
    void map(const EventType<Payload>& type) {
        Connection connection = bus->listen(type, [this](const Payload& payload) { run<Command>(payload); });
        bindings_.push_back({type.name, typeid(Command), connection});
    }
    template <class Command, class Payload>
    void unmap(const EventType<Payload>& type) {
        std::erase_if(bindings_, [&](Binding& binding) {
            if (binding.type != type.name || binding.command != typeid(Command)) return false;
            binding.connection.disconnect();
            return true;
        });
    }
    void unmapAll() {
        for (Binding& binding : bindings_) binding.connection.disconnect();
        bindings_.clear();
    }

    // A batch: every command in turn, each to its end.
    template <class... Commands>
    void runAll() {
        (run<Commands>(NoPayload{}), ...);
    }

private:
    struct Binding {
        std::string_view type;
        std::type_index command;
        Connection connection;
    };

    template <class Command, class Payload>
    void run(const Payload& payload) {
        auto command = std::make_shared<Command>(context());
        if constexpr (requires { command->execute(payload); })
            command->execute(payload);
        else
            command->execute();
    }

    std::vector<Binding> bindings_;
    Needs<EventBus> bus{this};
};
