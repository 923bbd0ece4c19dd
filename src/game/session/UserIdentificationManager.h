#pragma once

#include <optional>
#include <string>
#include <vector>

#include "context/Context.h"
#include "state/UserInfo.h"
#include "wire/Messages.h"

// An account with the name that a person knows it by.
struct GameProfileNamePair {
    GameProfile gameProfile;
    std::string name;
};

// Who plays on this device: the account that the last login left behind, if there was one.
class UserIdentificationManager : public Service {
public:
    using Service::Service;

    // Reads the stored account and asks the sign-in platforms. "userIdentificationCompleted" follows once all
    // of them have answered.
    void init();

    const std::optional<GameProfile>& gameProfile() const { return gameProfile_; }
    void setGameProfile(const std::optional<GameProfile>& profile);  // for the next login
    // False if the record names no account.
    bool updateUser(const wire::WebUser& user);
    // For the next start. A disk that refuses it must not keep the player from their city: then it is tried
    // again with the next user status.
    void keepProfile();
    // The next start begins with a new account.
    void forgetAccount();

    // Whom a developer may play as. Empty on other devices.
    std::vector<GameProfileNamePair> loginAsUsers;

private:
    void readProfile();

    std::optional<GameProfile> gameProfile_;
    bool isKept_ = true;
    std::string damagedProfile_;  // what was stored, if it makes no sense
};
