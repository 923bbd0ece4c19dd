#include "game/account/AccountLinks.h"

#include "game/account/SignIns.h"
#include "game/session/UserIdentificationManager.h"
#include "net/WebApi.h"

using wire::ResultCodes;
using Platform = SignIns::Platform;

void WebUpdateProfileCommand::execute(const WebUpdateProfileEvent& event) {
    wire::UpdateProfileMessage message;
    if (!account->sign(message)) return;
    const Platform platform = event.updatingPlatform;
    if (event.profile) {
        (platform == Platform::facebook          ? message.fbId
         : platform == Platform::googlePlayGames ? message.googleId
                                                 : message.gameCenterId) = event.profile->id;
        if (platform == Platform::facebook) message.fbToken = event.profile->token;
    }
    web->post<wire::UpdateProfileResponseMessage>(
        message, [=, this, self = keepAlive()](const auto* answer) { process(platform, answer); });
}

void WebUpdateProfileCommand::process(Platform platform, const wire::UpdateProfileResponseMessage* answer) {
    if (answer && answer->resultCode == ResultCodes::USER_MERGE_REQUIRED) {
        if (answer->mergeUsers.size() >= 2)
            return dispatch(MergeUsersEvent::MERGE_USERS, {answer->mergeUsers});
        return dispatch(ReloadGameEvent::RELOAD_GAME, {ReloadGameEvent::LINK_WITHOUT_CHOICE});
    }
    if (!answer || answer->resultCode != ResultCodes::RESULT_SUCCESS)
        return dispatch(ReloadGameEvent::RELOAD_GAME, {ReloadGameEvent::LINK_REFUSED});
    if (const auto& session = signIns->session(platform)) account->setLinked(platform, session);
}

void MergeUsersCommand::execute(const MergeUsersEvent& event) {
    for (const wire::WebUser& user : {event.users[0], event.users[1]}) {
        wire::WebUser& copy = users_.emplace_back();
        copy.id = *user.id;
        copy.gameToken = *user.gameToken;
        copy.active = false;
    }
    alerts->chooseAccount(
        std::to_string(*users_[0].id), std::to_string(*users_[1].id),
        [this, self = keepAlive()](int chosen) { merge(users_[static_cast<std::size_t>(chosen)]); });
}

void MergeUsersCommand::merge(const wire::WebUser& kept) {
    wire::MergeUserMessage message;
    message.selectedUser = *kept.id;
    message.users = users_;
    for (wire::WebUser& user : message.users)
        if (*user.id == *kept.id) addSignIns(user);
    web->post<wire::MergeUserResponseMessage>(message, [this, self = keepAlive(), &kept](const auto* answer) {
        if (!answer || answer->resultCode != ResultCodes::RESULT_SUCCESS)
            return dispatch(ReloadGameEvent::RELOAD_GAME, {ReloadGameEvent::MERGE_REFUSED});
        startWith(kept);
    });
}

void MergeUsersCommand::addSignIns(wire::WebUser& kept) const {
    if (const auto& google = signIns->session(Platform::googlePlayGames)) kept.googleId = google->id;
    if (const auto& gameCenter = signIns->session(Platform::gameCenter)) kept.gameCenterId = gameCenter->id;
    if (const auto& facebook = signIns->session(Platform::facebook)) {
        kept.fbid = facebook->id;
        kept.fbToken = facebook->token;
    }
}

void MergeUsersCommand::startWith(const wire::WebUser& kept) {
    if (account->keepForNextStart({std::to_string(*kept.id), *kept.gameToken}))
        alerts->merged();
    else
        dispatch(ReloadGameEvent::RELOAD_GAME, {ReloadGameEvent::MERGE_NOT_KEPT});
}
