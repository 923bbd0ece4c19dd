#pragma once

#include <array>
#include <functional>

#include "SourceFolder.h"
#include "base/Clock.h"
#include "server/GameService.h"

inline const Content& content() {
    static const Content content(sourceFolder() + "/content");
    return content;
}

struct Listener : Peer {
    using Peer::send;
    void send(wire::MessageTypes type, const Bytes& data) override { heard.emplace_back(type, data); }
    void welcome() override {}
    void close() override {}
    std::string address() const override { return "here"; }
    std::vector<Notice> heard;
};

// One player at the game server, from the login on.
class Visit {
public:
    explicit Visit(const std::function<void(PlayerState&)>& change) {
        useClock(&clock);
        login = accounts.create();
        id = login.id;
        PlayerState my = Player::newcomer(content().rules(), id, clock.wallTime());
        change(my);
        accounts.savePlayers(std::array{const_cast<const PlayerState*>(&my)});
        arrive();
    }
    ~Visit() { useClock(nullptr); }

    void arrive() {
        say(wire::ServerAuthMessage{.id = id, .gameToken = login.token, .deviceType = "test"});
        say(wire::UserStatusMessage{.id = id});
        city = *wire::decode<wire::UserStatusResponseMessage>(client.heard.back().data).snapshot;
        client.heard.clear();
    }
    template <wire::Message Message>
    void say(const Message& message) {
        say(Message::messageType, wire::encode(message));
    }
    void say(wire::MessageTypes type, const Bytes& data) {
        game.receive(client, type, data);
        game.confirm();
    }
    void passTime() {
        game.passTime();
        game.confirm();
    }
    PlayerState state() { return *accounts.loadPlayer(id); }
    Json stored() { return state(); }
    std::vector<wire::MessageTypes> heardTypes() const {
        std::vector<wire::MessageTypes> types;
        for (const Notice& notice : client.heard) types.push_back(notice.type);
        return types;
    }

    DrivenClock clock;
    Accounts accounts{":memory:"};
    GameService game{content(), accounts};
    Listener client;
    Accounts::Login login;
    std::int64_t id = 0;
    wire::UserSnapshot city;  // as it was when they came
};
