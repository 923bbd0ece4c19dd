#include "game/session/KontagentManager.h"

#include "state/UserInfo.h"

void KontagentManager::trackCustomEvent(std::string_view name, AnalyticsParams params) {
    params.userData = {{"HQ_Level", user->hqLevel},
                       {"number_of_stars", user->starAmount},
                       {"hard_currency", user->gemAmount},
                       {"soft_currency", user->getPrimaryResourceAmount()}};
    AnalyticsUtil::trackCustomEvent(name, std::move(params));
}
