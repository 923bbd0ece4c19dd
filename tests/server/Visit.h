/*
 * Lets tests play against the game without sockets, threads or disk. A World holds a clock that
 * tests drive, accounts in memory and a GameService whose battles get a verdict that the test has
 * set. A Visitor makes an account in it, logs in and passes messages straight to the service,
 * while a Listener collects what the service sends back. Every message is received, confirmed and
 * answered within the call, so a test can look at the result at once.
 */
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <ostream>

#include "SourceFolder.h"
#include "base/Clock.h"
#include "server/GameService.h"
#include "wire/LoginMessages.h"
#include "wire/MessageClass.h"

namespace wire {
// For the messages of failed tests.
inline void PrintTo(MessageTypes type, std::ostream* out) {
    // Googletest finds this function through the namespace of its argument, so it has to stay in
    // wire. A type without a class gives null.
    const MessageClass* message = messageClassOf(type);
    *out << (message ? message->name() : "no message");
}
}  // namespace wire

// Read once, at the first call, and then shared by all tests of the program.
inline const Content& content() {
    static const Content content(sourceFolder() + "/content");
    return content;
}

// What a client of today says before a battle.
inline wire::BattleConfigVersion ownVersion() {
    wire::BattleConfigVersion version;
    version.appVersion = VARN_VERSION;
    constexpr const char* names[] = {"dom", "cli", "vis", "ach"};
    // Names and files are matched by their position alone, so the names must keep the order of the
    // data files.
    for (std::size_t i = 0; i < 4; ++i)
        version.clientConfigFiles.push_back({.name = names[i], .version = content().dataFiles()[i].version});
    return version;
}

// A game server without sockets, threads and disk.
class World {
public:
    // The clock must be in place before the service is made.
    World() {
        useClock(&clock);
        begin();
    }
    ~World() { useClock(nullptr); }

    // Called again, this is like a restart: a new service takes over the same accounts and clock.
    // It is built before the old one is destroyed.
    void begin() {
        game = std::make_unique<GameService>(content(), accounts,
                                             BattleJudges{.judge =
                                                              [this](const FoughtBattle& battle) {
                                                                  // Each battle is kept for the test to look at, and
                                                                  // the verdict is read only now, so it can be changed
                                                                  // between battles.
                                                                  judged.push_back(battle);
                                                                  return verdict;
                                                              },
                                                          .storm =
                                                              [this](FoughtBattle& battle, int, unsigned) {
                                                                  battle.detail.battleDetail.edit();
                                                                  ++raids;
                                                                  return verdict;
                                                              }},
                                             [this](const auto& work, const auto& then) {
                                                 // Takes the place of a thread: the work and what
                                                 // follows it are done before this returns. While
                                                 // busy, both are dropped and not put off.
                                                 if (isBusy) return;
                                                 work();
                                                 then();
                                             });
    }
    // Does not move the clock; a test advances that first.
    void passTime() {
        game->passTime();
        game->confirm();
    }

    DrivenClock clock;
    Accounts accounts{":memory:"};
    BattleVerdict verdict;  // on all battles
    bool isBusy = false;    // no battle is judged
    std::vector<FoughtBattle> judged;
    int raids = 0;
    // Stays last, so that it is destroyed first: it uses the accounts, and its judges refer to
    // this world.
    std::unique_ptr<GameService> game;
};

// Takes the place of a connection. The using line keeps the other forms of send visible, which the
// override would hide.
struct Listener : Peer {
    using Peer::send;
    void send(wire::MessageTypes type, const Bytes& data) override { heard.emplace_back(type, data); }
    void welcome() override {}
    void close() override { isClosed = true; }
    std::string address() const override { return "here"; }
    // Unless a test sets a time of silence, the player seems to have given a sign just now.
    std::int64_t lastSign() const override { return silentSince.value_or(theClock().now()); }
    std::vector<Notice> heard;
    std::optional<std::int64_t> silentSince;  // their line is dead, and nobody has noticed yet
    bool isClosed = false;
};

// One player there, from the login on.
class Visitor {
public:
    // The change is made to a newcomer before the first login and saved past the service, so the
    // service meets the player in that state.
    Visitor(World& world, const std::function<void(PlayerState&)>& change) : world_(world) {
        login = world.accounts.create();
        id = login.id;
        PlayerState my = Player::newcomer(content().rules(), id, world.clock.wallTime());
        change(my);
        // The cast gives the array the type of element that is wanted, pointers to const.
        world.accounts.savePlayers(std::array{const_cast<const PlayerState*>(&my)});
        arrive();
    }

    // The answers to the login are forgotten, so a test hears only what comes afterwards. The city
    // stays.
    void arrive() {
        say(wire::ServerAuthMessage{.id = id, .gameToken = login.token, .deviceType = "test"});
        goHome();
        client.heard.clear();
    }
    // The snapshot is a copy. It gets old as the game goes on, until this is called again.
    void goHome() {
        say(wire::UserStatusMessage{.id = id});
        city = *hear<wire::UserStatusResponseMessage>().snapshot;
    }
    void leave() {
        world_.game->left(client);
        world_.game->confirm();
    }

    template <wire::Message Message>
    void say(const Message& message) {
        say(Message::messageType, wire::encode(message));
    }
    void say(wire::MessageTypes type, const Bytes& data) {
        world_.game->receive(client, type, data);
        world_.game->confirm();
    }
    // The last of its kind; one without content if there was none.
    template <wire::Message Message>
    Message hear() const {
        // Nothing is removed here, so an earlier message is found again unless the test clears the
        // list.
        for (auto heard = client.heard.rbegin(); heard != client.heard.rend(); ++heard)
            if (heard->type == Message::messageType) return wire::decode<Message>(heard->data);
        return {};
    }
    std::vector<wire::MessageTypes> heardTypes() const {
        std::vector<wire::MessageTypes> types;
        for (const Notice& notice : client.heard) types.push_back(notice.type);
        return types;
    }

    // Comes from the accounts and not from the service, so it shows only what has been saved.
    PlayerState state() const { return *world_.accounts.loadPlayer(id); }
    Json stored() const { return state(); }

    Listener client;
    Accounts::Login login;
    std::int64_t id = 0;
    wire::UserSnapshot city;  // as it was when they looked

private:
    // The world must outlive its visitors.
    World& world_;
};

// A world with a single player.
class Visit : public World, public Visitor {
public:
    // The world is the first base, so it is complete when the visitor logs in to it, and it is
    // destroyed after the visitor.
    explicit Visit(const std::function<void(PlayerState&)>& change) : Visitor(*this, change) {}
};
