#pragma once

#include <deque>
#include <string>
#include <unordered_map>

#include "server/GameService.h"
#include "server/Peer.h"

// One room for everybody. It believes only those who play at this moment, from the same machine, and calls
// them by the name of their city.
class ChatService {
public:
    explicit ChatService(const GameService& game) : game_(game) {}

    void receive(Peer& client, wire::MessageTypes type, const Bytes& data);
    void left(Peer& client) { talking_.erase(&client); }

private:
    void join(Peer& client, const wire::ConnectChat& wish);
    void say(Peer& client, std::int64_t id, const std::string& text);

    const GameService& game_;
    std::unordered_map<Peer*, std::int64_t> talking_;  // who speaks there
    // By player, however often they come in: each line takes a while to be read.
    std::unordered_map<std::int64_t, std::int64_t> busyUntil_;
    std::deque<wire::ChatMessageNotification> last_;  // for those who come later
};
