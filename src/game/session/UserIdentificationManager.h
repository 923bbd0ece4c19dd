#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/Int64Text.h"
#include "context/EventBus.h"
#include "game/account/SignIns.h"
#include "net/Alerts.h"
#include "platform/LocalStore.h"
#include "platform/Loop.h"
#include "services/Constants.h"
#include "state/UserInfo.h"
#include "wire/AccountMessages.h"

// An account with the name that a person knows it by.
struct GameProfileNamePair {
    GameProfile gameProfile;
    std::string name;
};

// Who plays on this device: the account that the last login at this web address left behind, if there was
// one, and who is signed in on the device's platforms.
class UserIdentificationManager : public Service {
public:
    using Service::Service;
    using Platform = SignIns::Platform;

    // Reads the stored account and asks the sign-in platforms. "userIdentificationCompleted" follows once,
    // when all of them have answered, perhaps within the call. A platform that takes too long counts as
    // signed out. An account that is there but cannot be read is waited for: without it the player would get
    // a new city.
    void init();

    // Of two games that begin at once, the first makes the account, and the other waits for it. Whoever logs
    // in holds this until it is stored. Empty if there is an account.
    std::shared_ptr<void> firstLogin() { return std::exchange(firstLogin_, {}); }

    const std::optional<GameProfile>& gameProfile() const { return gameProfile_; }
    void setGameProfile(const std::optional<GameProfile>& profile);  // for the next login
    // Every request to the web API says for whom it is, and proves it. False if nobody has logged in yet.
    template <class Request>
    bool sign(Request& request) const {
        if (!gameProfile_) return false;
        request.gameId = int64From(gameProfile_->gameId);
        request.gameToken = gameProfile_->gameToken;
        return true;
    }
    // Also takes over whom the account knows on the platforms. Whoever is signed in there as somebody else is
    // signed out. False if the record names no account.
    bool updateUser(const wire::WebUser& user);
    // For the next start. A disk that refuses it must not keep the player from their city: then it is tried
    // again with the next user status.
    bool keepProfile();
    // Another account than the one that plays now, after a merge.
    bool keepForNextStart(const GameProfile& profile);
    // The next start tries another one that was good here before, or else begins with a new one. This one is
    // kept: see ProfilePlaces.
    void setAccountAside();

    // As whom the account is known on a platform, whoever is signed in there on this device.
    const SignIns::Session& linked(Platform platform) { return linked_[platform]; }
    void setLinked(Platform platform, const SignIns::Session& profile);

    // Whom a developer may play as. Empty on other devices.
    std::vector<GameProfileNamePair> loginAsUsers;

private:
    using Trouble = platform::ProtectedStore::Trouble;
    void findServer();
    void askPlatforms();
    void adopt(Platform platform, const SignIns::Session& named);
    void readProfile();
    void askForHelp(Trouble trouble);
    void profileIsKnown();
    bool understand(const std::string& stored);  // false if it is damaged
    bool store(const GameProfile& profile);
    void completeIfAllIsKnown();

    std::string server_ = theConstants().WEB_API_END_POINT_URL;  // or the name that it had before
    std::optional<GameProfile> gameProfile_, keptProfile_;
    std::map<Platform, SignIns::Session> linked_;
    bool isProfileRead_ = false, isCompleted_ = false, hasTriedAgain_ = false, hasSuccessor_ = false;
    std::shared_ptr<void> firstLogin_;
    platform::Timer otherGame_{100, 1};
    std::set<Platform> silent_;  // have not answered yet
    platform::Timer patience_{10'000, 1};
    Connections answers_;
    Needs<EventBus> bus{this};
    Needs<Alerts> alerts{this};
    Needs<SignIns> signIns{this};
};
