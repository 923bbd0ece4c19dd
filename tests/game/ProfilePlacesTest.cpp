#include "game/session/ProfilePlaces.h"

#include <gtest/gtest.h>

#include "platform/Process.h"
#include "services/Kept.h"

namespace {

const std::string own(Constants::ownServer);

// The server of the own folder. At its end it leaves its port there, as if it was killed.
struct OwnServer {
    explicit OwnServer(const std::string& port) {
        plate.take();
        plate.write(port);
    }
    platform::DoorPlate plate{Constants::ownServerFolder()};
};

std::string serverAt(const std::string& address) {
    return ProfilePlaces::knownName(address, ProfilePlaces(address).likeAddresses());
}

}  // namespace

// Who opens the own server for others, now or later, stands before the same one under all names of this
// machine, but not before the one of another player there.
TEST(ProfilePlaces, knowsThisMachineByAllItsNames) {
    const std::string here = "http://127.0.1.1:7420/api";  // what the machine's own name often stands for
    const struct {
        const char* what;
        std::vector<std::string> known;
        std::string address, ownPort, server;
    } cases[] = {
        {"after an evening alone", {own}, here, "7420", own},
        {"another port", {own}, "http://127.0.1.1:7500/api", "7500", own},
        {"the first city of all", {}, here, "7420", own},
        {"a friend was host there before", {own, here}, here, "7420", own},
        {"the city was founded under that name", {here}, here, "7420", here},
        {"or under another one", {"http://localhost:7420/api"}, here, "7420", "http://localhost:7420/api"},
        {"another player's server there", {own}, here, "7500", here},
        {"the own one is closed", {own}, here, "", here},
        {"another machine", {own}, "http://192.0.2.1:7420/api", "7420", "http://192.0.2.1:7420/api"},
    };
    for (const auto& c : cases) {
        const Kept kept;
        for (const std::string& address : c.known) EXPECT_TRUE(ProfilePlaces(address).claim());
        {
            const OwnServer server(c.ownPort);
            EXPECT_EQ(serverAt(c.address), c.server) << c.what;
        }
        EXPECT_NE(serverAt(c.address), own) << c.what << ", but it was killed";
    }
}

// Each knows only its own guests.
TEST(ProfilePlaces, keepTheCitiesOfTwoWhoHostByTurns) {
    const Kept kept;
    const std::string address = "http://my-pc:7420/api";
    std::map<int, std::string> cities;  // of each host
    for (const int host : {1, 2, 1, 2, 3, 1, 3, 2}) {
        int refusals = 0;
        // As long as the key belongs to the city of another one.
        const auto isRefused = [&] {
            const std::string key = ProfilePlaces(address).key();
            return std::ranges::any_of(cities,
                                       [&](auto& city) { return city.first != host && city.second == key; });
        };
        for (; isRefused(); ++refusals) ProfilePlaces(address).setAside();
        EXPECT_LE(refusals, 2);
        const std::string key = ProfilePlaces(address).key();
        EXPECT_EQ(cities.try_emplace(host, key).first->second, key) << "host " << host;
        EXPECT_TRUE(ProfilePlaces(address).claim());
        ProfilePlaces::accepted();
    }
}
