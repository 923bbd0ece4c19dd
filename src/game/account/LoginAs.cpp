/*
 * Turns an account chosen on a developer's device into a login. The test accounts, and the token
 * of an account known only by its id, come from the web API. A found account goes on through
 * logInAs: the loading screen comes up, the profile is stored in UserIdentificationManager, and
 * AUTHENTICATE goes out.
 */
#include "game/account/LoginAs.h"

#include "base/Int64Text.h"
#include "game/account/DeveloperSignIn.h"
#include "net/WebApi.h"
#include "services/StartUpEvents.h"
#include "state/InterfaceEvents.h"

using E = WebManualAuthenticationEvent;

void bindLoginAs(CommandMap& commands) {
    commands.map<ShowDeveloperSignInCommand>(UserIdentificationManagerEvent::DISPLAY_INITIAL_SCREEN);
    commands.map<WebLoadManualAuthUsersCommand>(E::LOAD_MANUAL_AUTH_USERS);
    commands.map<WebGetGameTokenCommand>(E::GET_GAME_TOKEN);
    commands.map<WebRetrieveManualAuthUserDetailCommand>(E::LOAD_MANUAL_AUTH_USER_DETAIL);
}

void logInAs(EventBus& bus, const GameProfile& profile) {
    bus.dispatch(ActivateScreenEvent::ACTIVATE, {ScreenType::LOADING});
    bus.dispatch(E::LOAD_MANUAL_AUTH_USER_DETAIL, {profile});
}

void WebLoadManualAuthUsersCommand::execute() {
    // The callback holds the context and not the command, so it does not need the command to be
    // alive when the answer comes.
    web->post<wire::LoginAsResponseMessage>(
        wire::LoginAsMessage{}, [&context = context()](const wire::LoginAsResponseMessage* answer) {
            auto& users = context.get<UserIdentificationManager>().loginAsUsers;
            // Cleared before the answer is looked at: without one the list is empty rather than
            // old, and the event still goes out.
            users.clear();
            if (answer)
                for (const wire::WebUser& user : answer->users)
                    users.push_back({{std::to_string(*user.id), *user.gameToken}, *user.name});
            context.get<EventBus>().dispatch(UserIdentificationManagerEvent::DISPLAY_LOGIN_AS_USERS);
        });
}

void WebGetGameTokenCommand::execute(const E& event) {
    wire::GetGameTokenMessage message;
    message.gameId = int64From(event.gameProfile.gameId);
    web->post<wire::GetGameTokenResponseMessage>(
        message, [&bus = *bus](const wire::GetGameTokenResponseMessage* answer) {
            if (!answer || answer->resultCode != wire::ResultCodes::RESULT_SUCCESS || !answer->user)
                return bus.dispatch(E::REFRESH_GAME_ID_INPUT);
            logInAs(bus, {std::to_string(*answer->user->id), *answer->user->gameToken});
        });
}

void WebRetrieveManualAuthUserDetailCommand::execute(const E& event) {
    // The profile must be in place before AUTHENTICATE is dispatched, as the event itself does not
    // carry it.
    account->setGameProfile(event.gameProfile);
    dispatch(WebAPIEvent::AUTHENTICATE);
}
