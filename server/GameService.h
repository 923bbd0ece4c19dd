#pragma once

#include <functional>
#include <map>
#include <memory>
#include <unordered_map>

#include "server/Accounts.h"
#include "server/BattleService.h"
#include "server/Content.h"
#include "server/Peer.h"
#include "server/Player.h"

// The game server's mind: who is logged in, what they ask for, and whose jobs end. Every change is on the
// disk before the client hears of it. A disk takes its time for that, but no more for a hundred players than
// for one: so answers and notices wait until confirm() has kept what all have done since the last time.
class GameService : private Company {
public:
    // Battles are fought by `judges`, on a thread that `worker` has for it.
    GameService(const Content& content, Accounts& accounts, BattleJudges judges,
                BattleService::Worker worker);
    bool teachesNewcomers = true;
    void drawFrom(unsigned seed) { battles_.drawFrom(seed); }
    void takeUpWhatIsLeft() { battles_.takeUpWhatIsLeft(); }

    void receive(Peer& client, wire::MessageTypes type, const Bytes& data);
    void left(Peer& client);
    // False if the disk refuses: then nothing of it has happened.
    bool confirm();
    // Whether the disk took what it was given last.
    bool isKeeping() const { return isKeeping_; }

    // From outside the game, for whoever it is: the city is kept together with what `write` notes of it.
    bool giveGems(std::int64_t id, std::int64_t gems, std::function<void()> write);
    // Is kept with the next that happens in the game, and so nobody waits for it.
    void alsoKeep(std::function<void()> write) override { alsoKept_.push_back(std::move(write)); }
    // Their city is not theirs any more. They hear of it when they want something of it.
    void sendAway(std::int64_t id);
    // The server ends. For everybody it is as if they had left, and what they fought counts so far.
    void sendAllAway();

    // Ends the jobs that are due, of those who play now. The others catch up when they come back.
    void passTime();

    // For the chat, which asks whom it may believe. Nothing if nobody plays as this one from there.
    struct Known {
        std::string name;
        std::int64_t visit;  // another one after each login
    };
    std::optional<Known> playing(std::int64_t id, const std::string& address) const;
    std::size_t playerCount() const { return sessions_.size(); }

private:
    // For the battles.
    bool isPlaying(std::int64_t id) const override { return playing_.contains(id); }
    Player* find(std::int64_t id) override;
    void keepAndTell(std::int64_t id, std::optional<Notice> answer) override;

    struct Session {
        Peer* client;
        std::int64_t id, visit;
        std::unique_ptr<Player> player{};  // from the first look at the city on
        std::vector<Notice> unsaid{};
        std::int64_t shownAt = 0;  // their city, by the clock that never jumps
        bool isWaiting = false;    // to be kept and told
        bool isArriving = false;   // the city is not ready to be seen
    };
    using Handler = std::function<void(Session&, const Bytes&)>;

    // A request that is answered with a code, and perhaps more.
    template <class Request, class Answer, class Act>
    void on(Act act);
    // One that is not answered: only its notices tell.
    template <class Request, class Act>
    void on(Act act);

    void bindCity();
    void bindArmy();
    void bindPlayer();
    void bindBattle();
    void logIn(Peer& client, const Bytes& data);
    void arrive(Session& session);
    void showAll(Session& session);
    std::unique_ptr<Player> load(std::int64_t id);
    std::unique_ptr<Player> loadOrFound(std::int64_t id);
    void passTime(Session& session);
    void lookAtClock();
    // What the player has now is to be kept, and what has happened to be told, with the answer among it.
    void keepAndTell(Session& session, std::optional<Notice> answer = {});
    wire::GetScoreboardResponseMessage scoreboard(const wire::GetScoreboardMessage& wish,
                                                  const Session& session);
    wire::RankingPage rankingFrom(int firstRank, Ranking::Score by, const Ranking::Country& country);

    const Content& content_;
    Accounts& accounts_;
    std::map<wire::MessageTypes, Handler> handlers_;
    std::unordered_map<Peer*, Session> sessions_;
    std::unordered_map<std::int64_t, Session*> playing_;
    std::int64_t visits_ = 0;

    // Until the next confirm().
    std::vector<Session*> waiting_;
    struct Away {
        std::unique_ptr<Player> player;
        bool hasChanged = false;
    };
    std::map<std::int64_t, Away> away_;
    std::vector<std::function<void()>> alsoKept_;
    bool isKeeping_ = true;

    double lastLook_;  // at the clock
    int seasonPhase_;

    BattleService battles_;
};
