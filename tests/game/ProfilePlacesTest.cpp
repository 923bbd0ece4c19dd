#include "game/session/ProfilePlaces.h"

#include <gtest/gtest.h>

#include "services/Kept.h"

// Who has played alone and now writes how others call this machine stands before the same server.
TEST(ProfilePlaces, knowsThisMachineByAllItsNames) {
    const Kept kept;
    const std::string own(Constants::ownServer);
    EXPECT_TRUE(ProfilePlaces(own).claim());
    const struct {
        const char* what;
        std::string address;
        bool isKnown;
    } cases[] = {
        {"what the machine's own name often stands for", "http://127.0.1.1:7420/api", true},
        {"another server there", "http://127.0.1.1:7500/api", false},
        {"another machine", "http://192.0.2.1:7420/api", false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ProfilePlaces::knownName(c.address, ProfilePlaces(c.address).likeAddresses()),
                  c.isKnown ? own : c.address)
            << c.what;
}
