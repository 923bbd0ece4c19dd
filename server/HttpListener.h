#pragma once

#include <optional>

#include "server/Door.h"
#include "server/Page.h"
#include "server/WaitingRoom.h"

// Answers POST requests with a page for their body.
class HttpListener {
public:
    using Reply = std::function<void(std::optional<Page>)>;  // once; nothing is the client's error 400
    using Ask = std::function<void(const std::string& address, const WebQuestion& question, Reply reply)>;
    HttpListener(boost::asio::io_context& machine, const boost::asio::ip::tcp::endpoint& where,
                 WaitingRoom& strangers, Ask ask);
    int port() const { return door_.port(); }

private:
    WaitingRoom& strangers_;
    Ask ask_;
    Door door_;
};
