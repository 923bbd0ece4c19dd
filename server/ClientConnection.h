#pragma once

#include <utility>  // Boost 1.74 forgets it

#include <boost/asio.hpp>
#include <deque>
#include <functional>
#include <memory>
#include <optional>

#include "server/Peer.h"
#include "server/WaitingRoom.h"
#include "wire/Envelope.h"

// One client's TCP connection. Game messages are framed by their length, chat messages stand side by side.
class ClientConnection : public Peer, public std::enable_shared_from_this<ClientConnection> {
public:
    enum class Framing { byLength, none };
    struct Listener {
        // Each message as it comes, and once the end.
        std::function<void(Peer&, wire::MessageTypes, const Bytes&)> received;
        std::function<void(Peer&)> left;
        std::chrono::milliseconds patience;  // with those who are not welcome yet
        mutable std::size_t unread = 0;      // bytes that wait on all lines
    };
    ClientConnection(boost::asio::ip::tcp::socket socket, Framing framing, const Listener& listener);

    void start(WaitingRoom& waitingRoom);  // in which it sits until it is welcome
    using Peer::send;
    void send(wire::MessageTypes type, const Bytes& data) override;
    void welcome() override {
        isWelcome_ = true;
        patience_.cancel();
        seat_.reset();
    }
    void close() override;
    void doubt() override;
    std::string address() const override { return address_; }
    std::int64_t lastSign() const override;

private:
    void read();
    void listen();
    // Cuts the first message off the input. Nothing while a part of it is still on its way.
    [[nodiscard]] std::optional<wire::GenericMessage> nextMessage();
    std::size_t findEnvelope(ByteBuffer& in) const;
    void write();
    void hangUp();
    void end();

    mutable boost::asio::ip::tcp::socket socket_;  // Boost has no const way to ask it
    boost::asio::steady_timer patience_, pause_;
    std::string address_;
    WaitingRoom::Seat seat_;
    Framing framing_;
    const Listener& listener_;
    std::array<std::uint8_t, 16384> piece_;
    Bytes input_;
    std::deque<Bytes> output_;
    std::size_t unread_ = 0;  // bytes in the output
    std::int64_t lastSign_ = 0;
    bool isWelcome_ = false, closing_ = false, ended_ = false;
};
