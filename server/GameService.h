#pragma once

#include <functional>
#include <map>
#include <memory>
#include <unordered_map>

#include "server/Accounts.h"
#include "server/Peer.h"
#include "server/Content.h"
#include "server/Player.h"

// The game server's mind: who is logged in, what they ask for, and whose jobs end. Every change is on the
// disk before the client hears of it.
class GameService {
public:
    GameService(const Content& content, Accounts& accounts);

    void receive(Peer& client, wire::MessageTypes type, const Bytes& data);
    void left(Peer& client);

    // Ends the jobs that are due, of those who play now. The others catch up when they come back.
    void passTime();

    // For the chat, which asks whom it may believe.
    struct Known {
        std::string name;
    };
    std::optional<Known> playing(std::int64_t id) const;
    std::size_t playerCount() const { return sessions_.size(); }

private:
    struct Session {
        Peer* client;
        std::int64_t id;
        std::unique_ptr<Player> player;  // from the first look at the city on
    };
    using Handler = std::function<void(Session&, const Bytes&)>;

    // A request that is answered with a code, and perhaps more.
    template <class Request, class Answer, class Act>
    void on(wire::MessageTypes request, wire::MessageTypes answer, Act act);
    // One that is not answered: only its notices tell.
    template <class Request, class Act>
    void on(wire::MessageTypes request, Act act);

    void bindCity();
    void bindArmy();
    void bindPlayer();
    void bindBattle();
    void logIn(Peer& client, const Bytes& data);
    void showAll(Session& session);
    void passTime(Session& session);
    // What the player has now, and then to the client: the answer, if there is one, and what else has
    // happened.
    void saveAndTell(Session& session, std::optional<Notice> answer = {});
    wire::GetScoreboardResponseMessage scoreboard(const wire::GetScoreboardMessage& wish,
                                                  const Session& session);
    wire::RankingPage rankingFrom(int firstRank);

    const Content& content_;
    Accounts& accounts_;
    std::map<wire::MessageTypes, Handler> handlers_;
    std::unordered_map<Peer*, Session> sessions_;
};
