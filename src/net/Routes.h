#pragma once

#include <optional>

#include "wire/MessageClass.h"
#include "wire/Messages.h"

// Which number stands for which message, on the game, chat and web channels alike.
struct IncomingRoute {
    wire::MessageTypes type;
    const wire::MessageClass* message;
    bool onlyInCity;  // dropped while anything but the home city is shown
};
// Null for a type that this client does not know.
const IncomingRoute* routeFor(wire::MessageTypes type);
// Nothing for a message that this client never sends.
std::optional<wire::MessageTypes> typeOf(const wire::MessageClass& message);
