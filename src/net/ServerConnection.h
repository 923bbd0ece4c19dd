#pragma once

#include <memory>
#include <string>

#include "net/Framing.h"
#include "platform/Socket.h"

// A line to one of the servers, in whole envelopes. It ends in `lost` once at the most for each connect();
// closing it from this side is silent.
class ServerConnection {
public:
    ServerConnection(std::string connectionId, std::unique_ptr<Framing> framing);

    const std::string& connectionId() const { return id_; }
    void connect(const std::string& host, int port);
    void close();
    bool isConnected() const { return socket_.isConnected(); }
    // Dropped, with a line in the log, while there is no connection.
    void write(const Bytes& envelope);

    Signal<> established, lost;
    Signal<std::span<const std::uint8_t>> received;  // an envelope

private:
    void read();
    void lose(const std::string& why);

    std::string id_;
    std::unique_ptr<Framing> framing_;
    platform::Socket socket_;
};

class GameServerConnection : public ServerConnection {
public:
    GameServerConnection() : ServerConnection("GAME", std::make_unique<GameFraming>()) {}
};
class ChatServerConnection : public ServerConnection {
public:
    ChatServerConnection() : ServerConnection("CHAT", std::make_unique<ChatFraming>()) {}
};
