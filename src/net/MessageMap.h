#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "wire/MessageClass.h"
#include "wire/Messages.h"

struct IncomingRoute {
    wire::MessageTypes type;
    const wire::MessageClass* message;
    bool onlyInCity;  // dropped while anything but the home city is shown
};
struct OutgoingRoute {
    wire::MessageTypes type;
    const wire::MessageClass* message;
};

// Which number stands for which message.
struct MessageMap {
    std::span<const IncomingRoute> incoming;
    std::span<const OutgoingRoute> outgoing;
    std::string_view filledBy;  // as the log calls it

    // Null for a type that does not come this way.
    const IncomingRoute* routeFor(wire::MessageTypes type) const;
    // Nothing for a message that is never sent this way.
    std::optional<wire::MessageTypes> typeOf(const wire::MessageClass& message) const;
};
extern const MessageMap serverMessageMap;  // of the game and chat servers
extern const MessageMap webMessageMap;
