#pragma once

#include <utility>  // Boost 1.74 forgets it

#include <boost/asio.hpp>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <span>

#include "server/Peer.h"

// One client's TCP connection. Game messages are framed by their length, chat messages stand side by side.
class ClientConnection : public Peer, public std::enable_shared_from_this<ClientConnection> {
public:
    enum class Framing { byLength, none };
    // Each message as it comes, and once the end.
    struct Listener {
        std::function<void(Peer&, wire::MessageTypes, const Bytes&)> received;
        std::function<void(Peer&)> left;
    };
    ClientConnection(boost::asio::ip::tcp::socket socket, Framing framing, const Listener& listener);

    void start();
    using Peer::send;
    void send(wire::MessageTypes type, const Bytes& data) override;
    void close() override;

private:
    void read();
    void write();
    void hangUp();
    void end();
    // Hands over all whole messages of the input. False for nonsense.
    bool takeMessages();
    // Nothing while a part of it is still on its way.
    std::optional<std::span<const std::uint8_t>> nextEnvelope(ByteBuffer& in) const;

    boost::asio::ip::tcp::socket socket_;
    Framing framing_;
    const Listener& listener_;
    std::array<std::uint8_t, 16384> piece_;
    Bytes input_;
    std::deque<Bytes> output_;
    std::size_t waiting_ = 0;  // bytes in the output
    bool closing_ = false, ended_ = false;
};
