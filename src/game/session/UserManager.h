#pragma once

#include "context/Context.h"
#include "net/ServerMessages.h"

struct UserInfo;

// What concerns the player as a whole.
class UserManager : public Service {
public:
    using Service::Service;

    // All there is to know, anew: when one comes home.
    void requestUserStatus();
    // Gems for the rest that the hero still needs.
    void restoreRest();

    // True once in a run: what belongs to the beginning of play follows the first user status.
    bool isFirstLoad() { return !std::exchange(hasLoaded_, true); }

private:
    bool hasLoaded_ = false;
    Needs<ServerMessages> server{this};
    Needs<UserInfo> user{this};
};
