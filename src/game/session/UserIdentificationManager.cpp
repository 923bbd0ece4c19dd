#include "game/session/UserIdentificationManager.h"

#include "base/Json.h"
#include "base/Log.h"
#include "context/EventBus.h"
#include "platform/Device.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/StartUpEvents.h"

using ConfigFileNameUtil::KEY_USER_PROFILE;

namespace {

std::optional<GameProfile> storedProfile() {
    try {
        const Json stored = Json::parse(EncryptedLocalStoreUtil::getLocalData(KEY_USER_PROFILE).value_or("{}"));
        const GameProfile profile{stored.value("gameId", ""), stored.value("gameToken", "")};
        if (!profile.gameId.empty() && !profile.gameToken.empty()) return profile;
    } catch (const std::exception&) {
        log(LoggerContexts::GAME, "The stored account cannot be read");  // it counts as none
    }
    return {};
}

}  // namespace

void UserIdentificationManager::init() {
    gameProfile_ = storedProfile();
    int awaited = 3;
    using SignIn = platform::device::Service;
    for (const SignIn signIn : {SignIn::facebook, SignIn::googlePlayGames, SignIn::gameCenter})
        platform::device::checkSession(signIn, [&](const auto&) {
            if (--awaited == 0)
                context().get<EventBus>().dispatch(UserIdentificationManagerEvent::USER_IDENTIFICATION_COMPLETED);
        });
}

bool UserIdentificationManager::updateUser(const wire::WebUser& user) {
    if (!user.id || user.gameToken->empty()) return false;
    gameProfile_ = GameProfile{std::to_string(*user.id), *user.gameToken};
    const Json stored{{"gameId", gameProfile_->gameId}, {"gameToken", gameProfile_->gameToken}};
    EncryptedLocalStoreUtil::setLocalData(KEY_USER_PROFILE, stored.dump());
    return true;
}

void UserIdentificationManager::forgetAccount() {
    EncryptedLocalStoreUtil::removeLocalData(KEY_USER_PROFILE);
    gameProfile_.reset();
}
