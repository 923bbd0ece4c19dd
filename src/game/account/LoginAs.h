#pragma once

#include <string>

#include "context/Command.h"
#include "game/session/UserIdentificationManager.h"

class WebApi;

// On a developer's device the game asks at its start who shall play: the device's own account, one of the
// test accounts that the web API lists, or any other by its id.
struct WebManualAuthenticationEvent {
    GameProfile gameProfile = {};

    static const EventType<WebManualAuthenticationEvent> LOAD_MANUAL_AUTH_USERS;
    static const EventType<WebManualAuthenticationEvent> GET_GAME_TOKEN;  // knows only the id
    static const EventType<WebManualAuthenticationEvent> LOAD_MANUAL_AUTH_USER_DETAIL;
    static const EventType<WebManualAuthenticationEvent> REFRESH_GAME_ID_INPUT;  // there is no such account
};
inline constexpr EventType<WebManualAuthenticationEvent> WebManualAuthenticationEvent::LOAD_MANUAL_AUTH_USERS{
    "web:loadManualAuthUsers"};
inline constexpr EventType<WebManualAuthenticationEvent> WebManualAuthenticationEvent::GET_GAME_TOKEN{
    "web:getGameToken"};
inline constexpr EventType<WebManualAuthenticationEvent>
    WebManualAuthenticationEvent::LOAD_MANUAL_AUTH_USER_DETAIL{"web:loadManualAuthUserDetail"};
inline constexpr EventType<WebManualAuthenticationEvent> WebManualAuthenticationEvent::REFRESH_GAME_ID_INPUT{
    "web:refreshGameIdInput"};

class WebLoadManualAuthUsersCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute();

private:
    Needs<WebApi> web{this};
};
class WebGetGameTokenCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const WebManualAuthenticationEvent& event);

private:
    Needs<WebApi> web{this};
};
class WebRetrieveManualAuthUserDetailCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const WebManualAuthenticationEvent& event);

private:
    Needs<UserIdentificationManager> account{this};
};

void bindLoginAs(CommandMap& commands);

// From the choice of an account to its login.
void logInAs(EventBus& bus, const GameProfile& profile);
