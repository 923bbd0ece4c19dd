#pragma once

#include "journey/HomeCity.h"
#include "journey/Relay.h"
#include "platform/Alert.h"
#include "services/StartUpEvents.h"
#include "state/UserInfo.h"

// The whole program, with a line to its server that breaks and garbles what it is told to.
class BadNetwork : public HomeCity {
protected:
    BadNetwork() : BadNetwork(World{}) {}
    explicit BadNetwork(const World& world) : HomeCity(behindTheRelay(world)) {
        relay.open(server->webPort(), Relay::Traffic::web);
        relay.open(server->gamePort(), Relay::Traffic::game);
        connections += platform::theLoop().onPoll([this] { relay.poll(); });
    }

    bool isTold() const { return platform::shownAlert().has_value(); }
    // The player reads what has happened, and presses the only button.
    void readAndGoOn() {
        pilot->waitFor([&] { return isTold(); }, 10);
        const platform::Alert alert = *platform::shownAlert();
        for (const std::string& text : {alert.title, alert.message, alert.buttons[0]})
            EXPECT_TRUE(!text.empty() && !text.starts_with("ui.")) << "\"" << text << "\" says nothing";
        endRunBy([] { platform::pressAlertButton(0); });
    }
    void reachCity() {
        pilot->waitFor([&] { return seesCity(); });
        EXPECT_FALSE(isTold());
    }
    const BuildingInfo& tower() { return *firstOf(BuildingTypeInfo::TOWER); }
    // The game gets another answer of this type than the one that was given.
    template <class Message, class Change>
    void instead(Change change) {
        relay.change = [=](wire::GenericMessage& envelope) {
            if (*envelope.type != Message::messageType) return;
            auto message = wire::decode<Message>(*envelope.data);
            change(message);
            envelope.data = wire::encode(message);
        };
    }
    std::string account() { return get<UserInfo>().gameProfile.gameId; }

    Relay relay;

private:
    static World behindTheRelay(World world) {
        world.host = Relay::host;
        return world;
    }
};
