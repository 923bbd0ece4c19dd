#pragma once

#include "context/EventBus.h"

// The sign-in platforms. A session is who is signed in on the device, and updated after every attempt, also
// one that came to nothing. The status is whom the game account knows there.
namespace FacebookManagerEvent {
inline constexpr EventType<> LOG_IN{"fb:LogIn"};
inline constexpr EventType<> LOG_OUT{"fb:LogOut"};
inline constexpr EventType<> SESSION_UPDATED{"fb:SessionUpdated"};
inline constexpr EventType<> STATUS_UPDATED{"fb:StatusUpdated"};
}  // namespace FacebookManagerEvent
namespace GoogleManagerEvent {
inline constexpr EventType<> SIGN_IN{"google:SignIn"};
inline constexpr EventType<> SIGN_OUT{"google:SignOut"};
inline constexpr EventType<> SESSION_UPDATED{"google:SessionUpdated"};
inline constexpr EventType<> STATUS_UPDATED{"google:StatusUpdated"};
}  // namespace GoogleManagerEvent
namespace GameCenterManagerEvent {
inline constexpr EventType<> SIGN_IN{"gameCenter:SignIn"};
inline constexpr EventType<> SESSION_UPDATED{"gameCenter:SessionUpdated"};
inline constexpr EventType<> STATUS_UPDATED{"gameCenter:StatusUpdated"};
}  // namespace GameCenterManagerEvent
