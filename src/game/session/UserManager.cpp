#include "game/session/UserManager.h"

#include "base/Int64Text.h"
#include "state/UserInfo.h"
#include "wire/ArmyMessages.h"
#include "wire/LoginMessages.h"

void UserManager::requestUserStatus() {
    isStatusDue_ = false;
    wire::UserStatusMessage message;
    message.id = int64From(user->gameProfile.gameId);
    server->send(message);
}

void UserManager::restoreRest() {
    server->send(wire::RestoreRestMessage{});
}
