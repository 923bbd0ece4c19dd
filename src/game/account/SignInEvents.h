#pragma once

#include "context/EventBus.h"

// The sign-in platforms. A session is updated after every attempt, also one that came to nothing.
namespace FacebookManagerEvent {
inline constexpr EventType<> SESSION_UPDATED{"fb:SessionUpdated"};
}
namespace GoogleManagerEvent {
inline constexpr EventType<> SIGN_IN{"google:SignIn"};
inline constexpr EventType<> SESSION_UPDATED{"google:SessionUpdated"};
}  // namespace GoogleManagerEvent
namespace GameCenterManagerEvent {
inline constexpr EventType<> SIGN_IN{"gameCenter:SignIn"};
inline constexpr EventType<> SESSION_UPDATED{"gameCenter:SessionUpdated"};
}  // namespace GameCenterManagerEvent
