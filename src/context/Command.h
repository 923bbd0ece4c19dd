#pragma once

#include <memory>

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
        bindings_ += bus->listen(type, [this](const Payload& payload) { run<Command>(payload); });
    }
    void unmapAll() { bindings_.disconnectAll(); }

    // A batch: every command in turn, each to its end.
    template <class... Commands>
    void runAll() {
        (run<Commands>(NoPayload{}), ...);
    }

private:
    template <class Command, class Payload>
    void run(const Payload& payload) {
        auto command = std::make_shared<Command>(context());
        if constexpr (requires { command->execute(payload); })
            command->execute(payload);
        else
            command->execute();
    }

    Connections bindings_;
    Needs<EventBus> bus{this};
};
