#pragma once

#include <string>

#include "base/Json.h"

// Under which key the player's account lies in the protected store. Each web address has an account of its
// own. One that is of no use any more stays where it is, and the next one gets another place.
class ProfilePlaces {
public:
    ProfilePlaces();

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
