#include <cstdlib>

#include "journey/HomeCity.h"
#include "journey/Relay.h"
#include "net/ServerConnection.h"
#include "platform/Alert.h"
#include "services/StartUpEvents.h"
#include "wire/Disturbance.h"

namespace {

// A server that sends whatever comes to its mind, whenever it likes, while the player taps about.
class WildServer : public HomeCity {
protected:
    WildServer() : HomeCity({.host = Relay::host}) {
        relay.open(server->webPort(), Relay::Traffic::web);
        relay.open(server->gamePort(), Relay::Traffic::game);
        relay.change = [this](wire::GenericMessage& envelope) {
            heard.push_back(envelope);
            if (heard.size() > 200) heard.erase(heard.begin());
            if (isWild) disturb(envelope, 300);
        };
        connections += platform::theLoop().onPoll([this] { relay.poll(); });
    }

    void disturb(wire::GenericMessage& envelope, int calm) {
        if (const wire::MessageClass* type = wire::messageClassOf(*envelope.type))
            envelope.data = wild.disturbed(*type, *envelope.data, calm);
    }
    // Something that was true once, or a message of any kind that a server has.
    void sayAnything() {
        wire::GenericMessage envelope;
        if (wild.upTo(2) == 0 && !heard.empty()) {
            envelope = heard[wild.upTo(static_cast<unsigned>(heard.size()))];
            disturb(envelope, 50);
        } else {
            const auto all = wire::allMessageClasses();
            const wire::MessageClass& type = *all[wild.upTo(static_cast<unsigned>(all.size()))];
            if (type.number() == wire::MessageTypes{}) return;
            const std::shared_ptr<void> made = type.make();
            wild.disturb(type, made.get(), 2);
            try {
                envelope.data = wire::encode({type, made.get()});
            } catch (const Error&) {
                return;
            }
            envelope.type = type.number();
        }
        get<GameServerConnection>().deliver(wire::encode(envelope));
    }
    void tapAbout() {
        const auto anywhere = [this] {
            return Point{static_cast<double>(wild.upTo(1136)), static_cast<double>(wild.upTo(640))};
        };
        if (wild.upTo(4) == 0)
            pilot->drag(anywhere(), anywhere());
        else
            pilot->tap(anywhere());
    }

    Relay relay;
    Disturbance wild{1};
    std::vector<wire::GenericMessage> heard;
    bool isWild = false;
};

}  // namespace

TEST_F(WildServer, costsThePlayerNothingButTime) {
    const char* rounds = std::getenv("VARN_WILD_ROUNDS");
    for (int round = rounds ? std::atoi(rounds) : 3; round > 0; --round) {
        wild = Disturbance(static_cast<unsigned>(round));
        isWild = false;
        pilot->waitFor([&] { return seesCity() || platform::shownAlert(); });
        isWild = true;
        for (int i = 0; i < 200; ++i) {
            if (platform::shownAlert())
                platform::pressAlertButton(static_cast<int>(platform::shownAlert()->buttons.size()) - 1);
            if (client.context()) sayAnything();
            if (wild.upTo(3) == 0) tapAbout();
            pilot->play(0.05);
        }
        // Whatever it has done, the next start leads to the city.
        isWild = false;
        get<EventBus>().dispatch(ApplicationEvent::RESTART);
        pilot->waitFor([&] { return !seesCity(); });
        pilot->waitFor([&] {
            if (platform::shownAlert()) platform::pressAlertButton(0);
            return seesCity();
        });
    }
}
