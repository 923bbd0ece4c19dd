#include "game/session/UserManager.h"

#include "state/UserInfo.h"

void UserManager::requestUserStatus() {
    wire::UserStatusMessage message;
    message.id = std::stoll(context().get<UserInfo>().gameProfile.gameId);
    context().get<ServerMessages>().send(message);
}

void UserManager::restoreRest() {
    context().get<ServerMessages>().send(wire::RestoreRestMessage{});
}
