#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "base/ByteBuffer.h"
#include "base/Signal.h"

namespace platform {

// One TCP connection at a time. connect() ends in exactly one of `connected` and `lost`; later the peer's end
// gives one of `closed` and `lost`, after the data that came before it. close() from this side gives no
// notice. A handler may close, reconnect or destroy the socket that called it.
class Socket {
public:
    Socket();
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;
    ~Socket();

    void connect(const std::string& host, int port);
    void close();
    bool isConnected() const;

    // All that has come, which may be part of a message or several.
    Bytes read();
    // Sends at once and keeps the rest if the network is slow. Throws an Error if there is no connection.
    void write(std::span<const std::uint8_t> bytes);

    Signal<> connected;
    Signal<> dataAvailable;
    Signal<> closed;                  // by the peer
    Signal<const std::string&> lost;  // with the system's words

private:
    struct Line;
    std::shared_ptr<Line> line_;
};

// A line of any kind that gives no sign of life for so long counts as lost: after a sleep, or in another
// network, the peer may be gone without a word. A test may have less time.
int linePatience();  // seconds
void useLinePatience(int seconds);

}  // namespace platform
