#pragma once

#include <deque>
#include <string>
#include <unordered_map>

#include "server/Peer.h"
#include "server/GameService.h"

// One room for everybody. It believes only those who play at this moment, and calls them by the name of their
// city.
class ChatService {
public:
    explicit ChatService(const GameService& game) : game_(game) {}

    void receive(Peer& client, wire::MessageTypes type, const Bytes& data);
    void left(Peer& client) { talking_.erase(&client); }

private:
    void join(Peer& client, const wire::ConnectChat& wish);
    void say(const std::string& userId, const std::string& text);

    const GameService& game_;
    std::unordered_map<Peer*, std::string> talking_;  // user ids
    std::deque<wire::ChatMessageNotification> last_;    // for those who come later
};
