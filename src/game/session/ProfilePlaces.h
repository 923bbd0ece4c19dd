#pragma once

#include <string>
#include <vector>

#include "base/Json.h"
#include "services/Constants.h"

// Under which key the player's account lies in the protected store. Each web address has an account of its
// own. One that is of no use any more stays where it is, and the next one gets another place.
class ProfilePlaces {
public:
    explicit ProfilePlaces(const std::string& address = theConstants().WEB_API_END_POINT_URL);

    // If the address is new: those that may be names of the same server.
    std::vector<std::string> likeAddresses() const;
    // The one that is, or else the address itself. For a helper thread.
    static std::string knownName(const std::string& address, const std::vector<std::string>& likeAddresses);

    std::string key() const;
    // Its account has been accepted at this address.
    bool claim();  // false if that cannot be kept
    void setAside();

private:
    std::string freeKey() const;
    bool remember(const std::string& key);

    std::string address_;
    Json places_;  // address: key; and a key: itself, if it is set aside
};
