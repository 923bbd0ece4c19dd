#include "server/Server.h"

#include "base/Error.h"
#include "server/ChatService.h"
#include "server/ClientConnection.h"
#include "server/GameService.h"
#include "server/HttpListener.h"
#include "server/WebService.h"

using boost::asio::ip::tcp;

namespace {

// How late the end of a job may be told.
constexpr auto heartbeat = std::chrono::milliseconds(200);

class Listener {
public:
    Listener(boost::asio::io_context& machine, const tcp::endpoint& where, ClientConnection::Framing framing,
             ClientConnection::Listener listener)
        : acceptor_(machine, where), framing_(framing), listener_(std::move(listener)) {
        accept();
    }
    int port() const { return acceptor_.local_endpoint().port(); }

private:
    void accept() {
        acceptor_.async_accept([this](boost::system::error_code error, tcp::socket socket) {
            if (error == boost::asio::error::operation_aborted) return;
            if (!error) std::make_shared<ClientConnection>(std::move(socket), framing_, listener_)->start();
            accept();
        });
    }
    tcp::acceptor acceptor_;
    ClientConnection::Framing framing_;
    ClientConnection::Listener listener_;
};

template <class MakeListener>
auto listening(int port, MakeListener make) {
    try {
        return make();
    } catch (const boost::system::system_error& error) {
        throw Error("Port " + std::to_string(port) + " cannot be used: " + error.code().message());
    }
}

}  // namespace

struct Server::Machine {
    explicit Machine(const Options& options)
        : content(options.content), accounts(options.accounts), game(content, accounts), chat(game) {
        const auto address = boost::asio::ip::make_address(options.address);
        const auto at = [&](int port) { return tcp::endpoint(address, static_cast<unsigned short>(port)); };
        gameListener = listening(options.gamePort, [&] {
            return std::make_unique<Listener>(
                loop, at(options.gamePort), ClientConnection::Framing::byLength,
                ClientConnection::Listener{[this](Client& client, auto type, const Bytes& data) { game.receive(client, type, data); },
                                     [this](Client& client) { game.left(client); }});
        });
        chatListener = listening(options.chatPort, [&] {
            return std::make_unique<Listener>(
                loop, at(options.chatPort), ClientConnection::Framing::none,
                ClientConnection::Listener{[this](Client& client, auto type, const Bytes& data) { chat.receive(client, type, data); },
                                     [this](Client& client) { chat.left(client); }});
        });
        web = std::make_unique<WebService>(
            content, accounts, WebService::Addresses{options.publicHost, gameListener->port(), chatListener->port()});
        webListener = listening(options.webPort, [&] {
            return std::make_unique<HttpListener>(loop, at(options.webPort), [this](const Bytes& request) { return web->answer(request); });
        });
        beat();
    }

    void beat() {
        timer.expires_after(heartbeat);
        timer.async_wait([this](boost::system::error_code error) {
            if (error) return;
            game.passTime();
            beat();
        });
    }

    Content content;
    Accounts accounts;
    GameService game;
    ChatService chat;
    std::unique_ptr<WebService> web;
    // Connections still tell the services of their end when the loop goes, so it stands below them.
    boost::asio::io_context loop{1};
    boost::asio::steady_timer timer{loop};
    std::unique_ptr<Listener> gameListener, chatListener;
    std::unique_ptr<HttpListener> webListener;
};

Server::Server(const Options& options) : machine_(std::make_unique<Machine>(options)) {}
Server::~Server() = default;

int Server::webPort() const { return machine_->webListener->port(); }
int Server::gamePort() const { return machine_->gameListener->port(); }
int Server::chatPort() const { return machine_->chatListener->port(); }
std::size_t Server::playerCount() const { return machine_->game.playerCount(); }

void Server::run() { machine_->loop.run(); }
void Server::stop() { machine_->loop.stop(); }
void Server::poll() {
    machine_->game.passTime();
    machine_->loop.poll();
}
