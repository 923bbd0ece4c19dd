#pragma once

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>
#include <span>

#include "base/ByteBuffer.h"
#include "platform/Driven.h"

// The other end of the line, in the test's own hands.
class Server {
public:
    Server()
        : acceptor_(context_, asio::ip::tcp::endpoint(asio::ip::address_v4::loopback(), 0)),
          line_(context_) {}

    int port() const { return acceptor_.local_endpoint().port(); }
    void accept() {
        line_ = acceptor_.accept();
        line_.set_option(asio::ip::tcp::no_delay(true));
    }
    void send(std::span<const std::uint8_t> bytes) {
        asio::write(line_, asio::buffer(bytes.data(), bytes.size()));
    }
    Bytes receive(std::size_t count) {
        Bytes bytes(count);
        asio::read(line_, asio::buffer(bytes));
        return bytes;
    }
    std::size_t waiting() const { return line_.available(); }
    void hangUp() { line_.close(); }
    // As after a crash: no farewell, and what was on its way is lost.
    void vanish() {
        line_.set_option(asio::socket_base::linger(true, 0));
        line_.close();
    }

private:
    asio::io_context context_;
    asio::ip::tcp::acceptor acceptor_;
    asio::ip::tcp::socket line_;
};

// Enough for what has arrived to pass from the system to the connection's listeners.
inline void takeIn() {
    for (int i = 0; i < 4; ++i) platform::theLoop().turn();
}
