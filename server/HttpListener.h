#pragma once

#include <utility>  // Boost 1.74 forgets it

#include <boost/asio.hpp>
#include <functional>

#include "base/ByteBuffer.h"

// Answers POST requests with what `answer` makes of their body; an error of its own is the client's error 400.
class HttpListener {
public:
    using Answer = std::function<Bytes(const Bytes& request)>;
    HttpListener(boost::asio::io_context& machine, const boost::asio::ip::tcp::endpoint& where, Answer answer);
    int port() const { return acceptor_.local_endpoint().port(); }

private:
    void accept();

    boost::asio::ip::tcp::acceptor acceptor_;
    Answer answer_;
};
