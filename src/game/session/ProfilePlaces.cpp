#include "game/session/ProfilePlaces.h"

#include <algorithm>
#include <fstream>

#include "platform/Http.h"
#include "services/EncryptedLocalStoreUtil.h"

using namespace ConfigFileNameUtil;

namespace {

// "http://host:7420/api" in two. Without a port there is no telling: a machine may have many servers behind
// the usual one, each with a name of its own.
struct Parts {
    std::string host, door;
};
Parts partsOf(const std::string& address) {
    constexpr std::string_view scheme = "http://";
    const std::size_t colon = address.find(':', scheme.size());
    if (!address.starts_with(scheme) || colon == address.npos || address.find('/', scheme.size()) < colon)
        return {};
    return {address.substr(scheme.size(), colon - scheme.size()), address.substr(colon)};
}

// In another network a number belongs to another machine, unless it always means this one.
bool isLasting(const std::string& address) {
    const std::string host = partsOf(address).host;
    return host.starts_with("127.") || host.find_first_not_of("0123456789.") != std::string::npos;
}

// The server of the own folder may be open anywhere. All other doors of this machine are somebody else's.
std::string doorOf(const std::string& address) {
    if (address != Constants::ownServer) return partsOf(address).door;
    std::string port;
    std::ifstream(Constants::ownServerFolder() / "port") >> port;
    return ":" + port + "/api";
}

}  // namespace

ProfilePlaces::ProfilePlaces(const std::string& address)
    : address_(address),
      places_(Json::parse(EncryptedLocalStoreUtil::getLocalData(KEY_PROFILE_PLACES).value_or("{}"), nullptr,
                          false)) {
    if (!places_.is_object()) places_ = Json::object();
}

std::vector<std::string> ProfilePlaces::likeAddresses() const {
    std::vector<std::string> alike;
    const std::string door = partsOf(address_).door;
    if (door.empty() || places_.contains(address_) || address_ == Constants::ownServer) return alike;
    for (const auto& [other, key] : places_.items())
        if (doorOf(other) == door && isLasting(other)) alike.push_back(other);
    return alike;
}

std::string ProfilePlaces::knownName(const std::string& address,
                                     const std::vector<std::string>& likeAddresses) {
    const auto known = std::ranges::find_if(likeAddresses, [&](const std::string& other) {
        return platform::nameOneMachine(partsOf(address).host, partsOf(other).host);
    });
    return known == likeAddresses.end() ? address : *known;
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
