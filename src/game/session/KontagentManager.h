#pragma once

#include <string_view>

#include "context/Context.h"
#include "services/AnalyticsUtil.h"

struct UserInfo;

// Tells how the game is used, together with how far the player has come.
class KontagentManager : public Service {
public:
    using Service::Service;
    void trackCustomEvent(std::string_view name, AnalyticsParams params);

private:
    Needs<UserInfo> user{this};
};
