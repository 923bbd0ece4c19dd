#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "net/Processor.h"
#include "platform/Loop.h"
#include "platform/Socket.h"

// A line to one of the servers, in whole frames. It ends in `lost` once at the most for each connect();
// closing it from this side is silent.
class ServerConnection {
public:
    // Some servers drop a line on which nothing moves. With `keepsAlive` an empty frame goes out whenever
    // nothing has come in for 15 seconds.
    explicit ServerConnection(std::string connectionId, bool keepsAlive = false);

    const std::string& connectionId() const { return id_; }
    // The stages of the stream, the one next to the socket first. The last one cuts the frames and hands them
    // to deliver().
    void addProcessor(std::shared_ptr<Processor> stage) { processors_.push_back(std::move(stage)); }
    void deliver(std::span<const std::uint8_t> frame);

    void connect(const std::string& host, int port);
    void disconnect();
    bool isConnected() const { return socket_.isConnected(); }
    // Never fails: what cannot be sent is dropped, with a line in the log.
    void write(Bytes data);
    // If nothing comes for as long as linePatience(), the line is lost, even if the system believes in it.
    void awaitAnswer();

    Signal<> established, lost;
    Signal<std::span<const std::uint8_t>> received;  // a frame, for as long as the call lasts

private:
    void read();
    void fail(const std::string& why);
    void lose(const std::string& logLine);
    void resetTimer();

    std::string id_;
    std::vector<std::shared_ptr<Processor>> processors_;
    platform::Socket socket_;
    std::unique_ptr<platform::Timer> keepAlive_;
    platform::Timer silence_{platform::linePatience() * 100, 10};  // in ten parts: see awaitAnswer()
};

// The two lines that a game has. Each cuts and enciphers its frames in its own way.
class GameServerConnection : public ServerConnection {
public:
    explicit GameServerConnection(bool keepsAlive = false);
};
class ChatServerConnection : public ServerConnection {
public:
    explicit ChatServerConnection(bool keepsAlive = false);
};
