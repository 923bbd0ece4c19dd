#include "game/session/UserIdentificationManager.h"

#include "base/Error.h"
#include "base/Json.h"
#include "base/Log.h"
#include "game/session/ProfilePlaces.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/StartUpEvents.h"

void UserIdentificationManager::init() {
    isProfileRead_ = isCompleted_ = false;
    silent_ = {SignIns::platforms.begin(), SignIns::platforms.end()};
    readProfile();
    askPlatforms();
}

void UserIdentificationManager::askPlatforms() {
    patience_.tick.add([this] {
        silent_.clear();
        completeIfAllIsKnown();
    });
    patience_.start();
    for (const Platform platform : SignIns::platforms)
        signIns->check(platform, [this, platform] {
            silent_.erase(platform);
            completeIfAllIsKnown();
        });
}

void UserIdentificationManager::readProfile() {
    using EncryptedLocalStoreUtil::Protected;
    EncryptedLocalStoreUtil::getProtectedData(ProfilePlaces().key(),
                                              [this, run = std::weak_ptr(run_)](const Protected& stored) {
                                                  if (run.expired()) return;
                                                  if (stored.isLocked)
                                                      return alerts->accountLocked([this] { readProfile(); });
                                                  understand(stored.text);
                                                  isProfileRead_ = true;
                                                  completeIfAllIsKnown();
                                              });
}

void UserIdentificationManager::understand(const std::string& text) {
    if (text.empty()) return;
    const Json stored = Json::parse(text, nullptr, false);
    try {
        const GameProfile profile{stored.at("gameId"), stored.at("gameToken")};
        if (std::stoll(profile.gameId) > 0 && !profile.gameToken.empty()) {
            keptProfile_ = profile;
            return setGameProfile(profile);
        }
    } catch (const std::exception&) {
    }
    // Somebody may still find the way back to a city with what is left of its key.
    log(LoggerContexts::GAME, "The stored account cannot be read, and is set aside");
    setAccountAside();
}

void UserIdentificationManager::completeIfAllIsKnown() {
    if (!isProfileRead_ || !silent_.empty() || std::exchange(isCompleted_, true)) return;
    patience_.stop();
    bus->dispatch(UserIdentificationManagerEvent::USER_IDENTIFICATION_COMPLETED);
}

void UserIdentificationManager::setGameProfile(const std::optional<GameProfile>& profile) {
    gameProfile_ = profile;
    bus->dispatch(UserIdentificationManagerEvent::STATUS_UPDATED);
}

bool UserIdentificationManager::updateUser(const wire::WebUser& user) {
    if (!user.id || user.gameToken->empty()) return false;
    setGameProfile(GameProfile{std::to_string(*user.id), *user.gameToken});
    keepProfile();
    const auto named = [](const wire::Optional<std::string>& id, const std::string& token = "") {
        return id->empty() ? SignIns::Session{} : platform::device::Account{*id, *id, token};
    };
    adopt(Platform::facebook, user.fbToken->empty() ? SignIns::Session{} : named(user.fbid, *user.fbToken));
    adopt(Platform::googlePlayGames, named(user.googleId));
    adopt(Platform::gameCenter, named(user.gameCenterId));
    return true;
}

void UserIdentificationManager::adopt(Platform platform, const SignIns::Session& named) {
    const SignIns::Session session = signIns->session(platform);
    const bool isTheSame = session && named && session->id == named->id;
    setLinked(platform, isTheSame ? session : named);
    if (session && !isTheSame) signIns->end(platform);
}

void UserIdentificationManager::setLinked(Platform platform, const SignIns::Session& profile) {
    linked_[platform] = profile;
    bus->dispatch(platform == Platform::facebook          ? FacebookManagerEvent::STATUS_UPDATED
                  : platform == Platform::googlePlayGames ? GoogleManagerEvent::STATUS_UPDATED
                                                          : GameCenterManagerEvent::STATUS_UPDATED);
}

bool UserIdentificationManager::keepProfile() {
    if (!gameProfile_ || gameProfile_ == keptProfile_) return true;
    const Json stored{{"gameId", gameProfile_->gameId}, {"gameToken", gameProfile_->gameToken}};
    try {
        ProfilePlaces places;
        EncryptedLocalStoreUtil::setLocalData(places.key(), stored.dump());
        places.claim();
        keptProfile_ = gameProfile_;
        return true;
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
        return false;
    }
}

void UserIdentificationManager::setAccountAside() {
    try {
        ProfilePlaces().setAside();
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
    }
    setGameProfile({});
}
