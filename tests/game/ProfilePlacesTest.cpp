#include "game/session/ProfilePlaces.h"

#include <gtest/gtest.h>

#include "platform/Files.h"
#include "services/Kept.h"

// Who has played alone and now opens that server for others stands before the same one under all names of
// this machine, but not before the one of another player there.
TEST(ProfilePlaces, knowsThisMachineByAllItsNames) {
    const Kept kept;
    const std::string own(Constants::ownServer);
    EXPECT_TRUE(ProfilePlaces(own).claim());
    const struct {
        const char* what;
        std::string address, ownPort;
        bool isKnown;
    } cases[] = {
        {"what the machine's own name often stands for", "http://127.0.1.1:7420/api", "7420", true},
        {"another port", "http://127.0.1.1:7500/api", "7500", true},
        {"another player's server there", "http://127.0.1.1:7420/api", "7500", false},
        {"the own one is closed", "http://127.0.1.1:7420/api", "", false},
        {"another machine", "http://192.0.2.1:7420/api", "7420", false},
    };
    const platform::Folder server(Constants::ownServerFolder());
    std::filesystem::create_directory(server.path());
    for (const auto& c : cases) {
        server.write("port", c.ownPort);
        EXPECT_EQ(ProfilePlaces::knownName(c.address, ProfilePlaces(c.address).likeAddresses()),
                  c.isKnown ? own : c.address)
            << c.what;
    }
}
