#include "game/session/ProfilePlaces.h"

#include <algorithm>

#include "services/Constants.h"
#include "services/EncryptedLocalStoreUtil.h"

using namespace ConfigFileNameUtil;

ProfilePlaces::ProfilePlaces()
    : address_(theConstants().WEB_API_END_POINT_URL),
      places_(Json::parse(EncryptedLocalStoreUtil::getLocalData(KEY_PROFILE_PLACES).value_or("{}"), nullptr,
                          false)) {
    if (!places_.is_object()) places_ = Json::object();
}

// The plain key is older than this list, and nobody knows which address it belongs to. So each may try it,
// until one accepts it.
std::string ProfilePlaces::freeKey() const {
    std::string key(KEY_USER_PROFILE);
    for (int number = 2; std::ranges::find(places_, Json(key)) != places_.end(); ++number)
        key = std::string(KEY_USER_PROFILE) + "-" + std::to_string(number);
    return key;
}

std::string ProfilePlaces::key() const {
    const auto known = places_.find(address_);
    return known == places_.end() ? freeKey() : known->get<std::string>();
}

bool ProfilePlaces::claim() {
    return places_.contains(address_) || remember(key());
}

void ProfilePlaces::setAside() {
    const bool wasAccepted = places_.contains(address_);
    const std::string old = key();
    places_[address_] = old;  // so that it is not the free one
    const std::string next = freeKey();
    if (wasAccepted) places_[old] = old;  // and never will be
    remember(next);
}

bool ProfilePlaces::remember(const std::string& key) {
    places_[address_] = key;
    return EncryptedLocalStoreUtil::setLocalData(KEY_PROFILE_PLACES, places_.dump());
}
