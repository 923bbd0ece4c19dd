#pragma once

#include <string_view>

#include "wire/MessageClass.h"

// Which messages travel on a channel. Their numbers belong to the records themselves.
struct MessageMap {
    bool isForWeb;
    std::string_view filledBy;  // as the log calls it

    // Null for a type that does not come this way.
    const wire::MessageClass* classOf(wire::MessageTypes type) const;
    bool mayBeSent(const wire::MessageClass& message) const;
};
inline constexpr MessageMap serverMessageMap{false, "BootstrapServerMessagingCommand"};  // game and chat
inline constexpr MessageMap webMessageMap{true, "BootstrapWebMessagingCommand"};

// What only concerns the home city is of no use elsewhere: the next user status brings it again.
bool isOnlyForHomeCity(const wire::MessageClass& message);
// The server says something to it, even if all is well.
bool isAnswered(const wire::MessageClass& request);
bool isOfUseWithoutCity(const wire::MessageClass& message);
