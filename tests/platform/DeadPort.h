#pragma once

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>

// Nobody listens there, and nobody else gets it meanwhile.
class DeadPort {
public:
    DeadPort() : holder_(context_) {
        holder_.open(asio::ip::tcp::v4());
        holder_.bind({asio::ip::address_v4::loopback(), 0});
    }
    int number() const { return holder_.local_endpoint().port(); }

private:
    asio::io_context context_;
    asio::ip::tcp::acceptor holder_;
};
