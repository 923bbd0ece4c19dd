#pragma once

#include <gtest/gtest.h>

#include "SourceFolder.h"
#include "app/Client.h"
#include "city/CoreManager.h"
#include "game/hud/SceneOverlay.h"
#include "game/session/ProfilePlaces.h"
#include "pilot/Pilot.h"
#include "platform/Loop.h"
#include "server/Accounts.h"
#include "server/Server.h"
#include "services/Constants.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/StartUpEvents.h"
#include "services/VarnAtlasManager.h"
#include "state/CityInfo.h"
#include "state/GlobalInfo.h"
#include "ui/MPButton.h"
#include "ui/layers/RootScreen.h"
#include "velum/Velum.h"

// The whole program, client and server in one process and on one clock.
class HomeCity : public testing::Test {
protected:
    struct World {
        std::string host = "127.0.0.1";  // where clients are sent to, one of the names of this machine
        Pilot::Options screen{};
        std::filesystem::path accounts = ":memory:";
        std::string testKey{};                  // of a developer's server
        bool isNewcomer = false;                // whom the game still has to explain itself to
        std::optional<unsigned> seed{};         // of what the server leaves to chance
        std::function<void()> prepare = [] {};  // fills the device's store
    };
    HomeCity() : HomeCity(World{}) {}
    explicit HomeCity(const World& world) {
        // All of it by the pilot's clock. The server would wait for a clock that it has seen at a later time.
        const auto start = [&] {
            openServer(world);
            world.prepare();
            client.start();
        };
        pilot = std::make_unique<Pilot>(start, world.screen);
    }
    ~HomeCity() override {
        connections.disconnectAll();
        theConstants().load();
    }

    template <class T>
    T& get() {
        return client.context()->get<T>();
    }
    bool hasCity() { return client.context() && get<GlobalInfo>().currentScreen == ScreenType::CITY; }
    // Until then the loading screen covers it.
    bool seesCity() { return hasCity() && !get<VarnAtlasManager>().initialScreen(); }
    // Does what ends this run, and waits for the next one. That may already see the city.
    void endRunBy(const std::function<void()>& act) {
        bool hasBegun = false;
        Connections ear;
        ear += client.runBegins.add([&](Context&) { hasBegun = true; });
        act();
        pilot->waitFor([&] { return hasBegun; });
    }
    void startAgain() {
        pilot->waitFor([&] { return client.context() != nullptr; });
        endRunBy([&] { get<EventBus>().dispatch(ApplicationEvent::RESTART); });
    }
    // Who plays from the next login on.
    static void playAs(const Accounts::Login& login) {
        const Json profile{{"gameId", std::to_string(login.id)}, {"gameToken", login.token}};
        EncryptedLocalStoreUtil::setLocalData(ProfilePlaces().key(), profile.dump());
    }
    std::shared_ptr<BuildingInfo> firstOf(int typeId) {
        return get<CityInfo>().basic.getBuildingInfoByTypeId(typeId);
    }

    // Where a building stands on the stage.
    Point placeOf(const BuildingInfo& building) {
        const auto* overlay =
            velum::theVelum().stage().find([](auto& part) { return dynamic_cast<SceneOverlay*>(&part); });
        return overlay->localToGlobal(*get<CoreManager>().buildingPoint(building.instanceId));
    }

    // All that is shown, layer by layer.
    RootScreen& root() {
        return dynamic_cast<RootScreen&>(*velum::theVelum().stage().find(
            [](auto& part) { return dynamic_cast<RootScreen*>(&part) != nullptr; }));
    }

    // The button with that name or text. One that waits for an answer cannot.
    bool canBeTapped(const char* button) { return pilot->find(button).nearest<MPButton>()->isEnabled(); }

    void openServer(const World& world) {
        Server::Options options;
        options.content = sourceFolder() + "/content";
        options.accounts = world.accounts;
        options.publicHost = world.host;
        options.testKey = world.testKey;
        options.teachesNewcomers = world.isNewcomer;
        options.seed = world.seed;
        options.webPort = options.gamePort = options.chatPort = 0;
        server = std::make_unique<Server>(options);
        theConstants().WEB_API_END_POINT_URL =
            "http://" + world.host + ":" + std::to_string(server->webPort()) + "/api";
        connections += platform::theLoop().onPoll([this] {
            if (serverListens) server->poll();
        });
    }

    std::unique_ptr<Server> server;
    bool serverListens = true;  // else its answers wait, and one sees what the game does meanwhile
    Client client;
    Connections connections;
    std::unique_ptr<Pilot> pilot;
};
