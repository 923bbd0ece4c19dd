#pragma once

#include "context/EventBus.h"
#include "platform/Loop.h"

// The turning points of a run, from its start to its end.

namespace VarnAtlasManagerEvent {
// Pictures, sounds and the looks of all controls are there.
inline constexpr EventType<> THEME_READY{"themeReady"};
}  // namespace VarnAtlasManagerEvent

namespace UserIdentificationManagerEvent {
// Every sign-in platform has said whether it knows the player.
inline constexpr EventType<> USER_IDENTIFICATION_COMPLETED{"userIdentificationCompleted"};
// A developer's device: the initial screen asks who shall play.
inline constexpr EventType<> DISPLAY_INITIAL_SCREEN{"displayInitialScreen"};
inline constexpr EventType<> DISPLAY_LOGIN_AS_USERS{
    "displayLoginAsUsers"};                                         // the accounts to choose from are there
inline constexpr EventType<> STATUS_UPDATED{"user:StatusUpdated"};  // another account counts
}  // namespace UserIdentificationManagerEvent

namespace WebAPIEvent {
inline constexpr EventType<> AUTHENTICATE{"web:authenticate"};
}

namespace ApplicationEvent {
inline constexpr EventType<> RESTART{"restartApplication"};  // everything anew, from the loading screen on
inline constexpr EventType<> EXIT{"exitApplication"};        // at once
}  // namespace ApplicationEvent

// An error that nobody caught, to be reported to the web API.
namespace WebSendClientExceptionEvent {
inline constexpr EventType<platform::UncaughtError> SEND{"web:sendClientException"};
}
