#pragma once

#include "base/ByteBuffer.h"
#include "server/Door.h"

// Answers POST requests with what `answer` makes of their body; an error of its own is the client's error
// 400.
class HttpListener {
public:
    using Answer = std::function<Bytes(const Bytes& request)>;
    HttpListener(boost::asio::io_context& machine, const boost::asio::ip::tcp::endpoint& where,
                 Answer answer);
    int port() const { return door_.port(); }

private:
    Answer answer_;
    Door door_;
};
