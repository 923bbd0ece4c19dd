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
    // The answer builds the city anew, so the clock asks as soon as the player has no part of it in hand.
    void requestUserStatusSoon() { isStatusDue_ = true; }
    bool isStatusDue() const { return isStatusDue_; }
    // Gems for the rest that the hero still needs.
    void restoreRest();

    // True once in a run: what belongs to the beginning of play follows the first user status.
    bool isFirstLoad() { return !std::exchange(hasLoaded_, true); }

private:
    bool hasLoaded_ = false;
    bool isStatusDue_ = false;
    Needs<ServerMessages> server{this};
    Needs<UserInfo> user{this};
};
