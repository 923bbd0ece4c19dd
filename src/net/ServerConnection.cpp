#include "net/ServerConnection.h"

#include "base/Log.h"

ServerConnection::ServerConnection(std::string connectionId, std::unique_ptr<Framing> framing)
    : id_(std::move(connectionId)), framing_(std::move(framing)) {
    socket_.connected.add([this] {
        log(LoggerContexts::NETWORK, id_ + "-CONNECTED");
        established.dispatch();
    });
    socket_.dataAvailable.add([this] { read(); });
    socket_.closed.add([this] { lose("closed by the server"); });
    socket_.lost.add([this](const std::string& why) { lose(why); });
}

void ServerConnection::connect(const std::string& host, int port) {
    framing_->reset();
    log(LoggerContexts::NETWORK, id_ + "-CONNECTING: " + host + ":" + std::to_string(port));
    socket_.connect(host, port);
}
void ServerConnection::close() {
    framing_->reset();
    socket_.close();
}

void ServerConnection::read() {
    try {
        framing_->receive(socket_.read(), [this](std::span<const std::uint8_t> envelope) {
            // One bad message costs only itself.
            try {
                received.dispatch(envelope);
            } catch (const std::exception& error) {
                log(LoggerContexts::NETWORK, id_ + "-ERROR: a message was dropped: " + error.what());
            }
        });
    } catch (const Error& error) {
        close();
        lose(error.what());
    }
}

void ServerConnection::lose(const std::string& why) {
    log(LoggerContexts::NETWORK, id_ + "-LOST: " + why);
    lost.dispatch();
}

void ServerConnection::write(const Bytes& envelope) {
    if (!isConnected()) return log(LoggerContexts::NETWORK, id_ + "-ERROR: not connected");
    socket_.write(framing_->frame(envelope));
}
