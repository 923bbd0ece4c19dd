#include "game/session/UserIdentificationManager.h"

#include "base/Error.h"
#include "base/Json.h"
#include "base/Log.h"
#include "context/EventBus.h"
#include "platform/Device.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/StartUpEvents.h"

using namespace ConfigFileNameUtil;

void UserIdentificationManager::init() {
    readProfile();
    int awaited = 3;
    using SignIn = platform::device::Service;
    for (const SignIn signIn : {SignIn::facebook, SignIn::googlePlayGames, SignIn::gameCenter})
        platform::device::checkSession(signIn, [&](const auto&) {
            if (--awaited == 0)
                context().get<EventBus>().dispatch(
                    UserIdentificationManagerEvent::USER_IDENTIFICATION_COMPLETED);
        });
}

void UserIdentificationManager::readProfile() {
    std::string text;
    try {
        text = EncryptedLocalStoreUtil::getLocalData(KEY_USER_PROFILE).value_or("");
        if (text.empty()) return;
        const Json stored = Json::parse(text);
        const GameProfile profile{stored.at("gameId"), stored.at("gameToken")};
        if (std::stoll(profile.gameId) > 0 && !profile.gameToken.empty()) setGameProfile(profile);
    } catch (const std::exception&) {
        log(LoggerContexts::GAME, "The stored account cannot be read");  // it counts as none
        damagedProfile_ = text;
    }
}

void UserIdentificationManager::setGameProfile(const std::optional<GameProfile>& profile) {
    gameProfile_ = profile;
    context().get<EventBus>().dispatch(UserIdentificationManagerEvent::STATUS_UPDATED);
}

bool UserIdentificationManager::updateUser(const wire::WebUser& user) {
    if (!user.id || user.gameToken->empty()) return false;
    setGameProfile(GameProfile{std::to_string(*user.id), *user.gameToken});
    isKept_ = false;
    keepProfile();
    return true;
}

void UserIdentificationManager::keepProfile() {
    if (isKept_ || !gameProfile_) return;
    const Json stored{{"gameId", gameProfile_->gameId}, {"gameToken", gameProfile_->gameToken}};
    try {
        // Somebody may still find the way back to a city with what is left of its key.
        if (!damagedProfile_.empty())
            EncryptedLocalStoreUtil::setLocalData(KEY_DAMAGED_USER_PROFILE,
                                                  std::exchange(damagedProfile_, {}));
        EncryptedLocalStoreUtil::setLocalData(KEY_USER_PROFILE, stored.dump());
        isKept_ = true;
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
    }
}

void UserIdentificationManager::forgetAccount() {
    EncryptedLocalStoreUtil::removeLocalData(KEY_USER_PROFILE);
    setGameProfile({});
}
