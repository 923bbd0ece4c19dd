#include <gmock/gmock.h>

#include "app/Client.h"
#include "base/Error.h"
#include "city/CoreManager.h"
#include "pilot/Pilot.h"
#include "platform/Loop.h"
#include "server/Server.h"
#include "services/Constants.h"
#include "state/CityInfo.h"
#include "state/GlobalInfo.h"

namespace {

// The whole program, client and server in one process and on one clock.
class HomeCity : public testing::Test {
protected:
    HomeCity() {
        const char* other = std::getenv("VARN_CONTENT");
        Server::Options options;
        options.content = other ? other : VARN_SOURCE_DIR "/content";
        options.accounts = ":memory:";
        options.webPort = options.gamePort = options.chatPort = 0;
        server = std::make_unique<Server>(options);
        theConstants().WEB_API_END_POINT_URL = "http://127.0.0.1:" + std::to_string(server->webPort()) + "/api";
        connections += platform::theLoop().onPoll([this] { server->poll(); });
        pilot = std::make_unique<Pilot>([this] { client.start(); });
    }
    ~HomeCity() override {
        connections.disconnectAll();
        theConstants().load();
    }

    template <class T>
    T& get() {
        return client.context()->get<T>();
    }
    bool seesCity() { return client.context() && get<GlobalInfo>().currentScreen == ScreenType::CITY; }

    std::unique_ptr<Server> server;
    Client client;
    Connections connections;
    std::unique_ptr<Pilot> pilot;
};

}  // namespace

TEST_F(HomeCity, isReachedFromTheStart) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    EXPECT_GE(get<CityInfo>().basic.buildings.size(), 4u);
    pilot->save("city");
}
