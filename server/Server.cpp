#include "server/Server.h"

#include "base/Error.h"
#include "base/Log.h"
#include "server/ChatService.h"
#include "server/ClientConnection.h"
#include "server/Copies.h"
#include "server/GameService.h"
#include "server/HttpListener.h"
#include "server/Strangers.h"
#include "server/WebService.h"

using boost::asio::ip::tcp;

namespace {

// How late the end of a job may be told.
constexpr auto heartbeat = std::chrono::milliseconds(200);

// Everybody who comes gets a connection of this kind.
Door::Welcome connect(ClientConnection::Framing framing, const ClientConnection::Listener& listener,
                      WaitingRoom& waitingRoom) {
    return [framing, &listener, &waitingRoom](tcp::socket socket) {
        std::make_shared<ClientConnection>(std::move(socket), framing, listener)->start(waitingRoom);
    };
}

}  // namespace

struct Server::Machine {
    explicit Machine(const Options& options)
        : content(options.content),
          accounts(options.accounts),
          game(content, accounts, judgesBy(content),
               [this](auto work, auto then) { judge(std::move(work), std::move(then)); }),
          chat(game),
          gameListener{[this](Peer& client, wire::MessageTypes type, const Bytes& data) {
                           game.receive(client, type, data);
                           confirmSoon();
                       },
                       [this](Peer& client) { game.left(client); }, options.patience},
          chatListener{[this](Peer& client, wire::MessageTypes type, const Bytes& data) {
                           chat.receive(client, type, data);
                       },
                       [this](Peer& client) { chat.left(client); }, options.patience},
          gameDoor(loop, at(options, options.gamePort),
                   connect(ClientConnection::Framing::byLength, gameListener, waitingRoom)),
          chatDoor(loop, at(options, options.chatPort),
                   connect(ClientConnection::Framing::none, chatListener, waitingRoom)),
          web(content, accounts, game, {options.publicHost, gameDoor.port(), chatDoor.port()},
              options.testKey),
          webDoor(loop, at(options, options.webPort), waitingRoom,
                  [this](const std::string& address, const WebQuestion& question,
                         const HttpListener::Reply& reply) {
                      if (!strangers.take(address, question, reply)) reply(web.answer(question));
                  }) {
        game.teachesNewcomers = options.teachesNewcomers;
        endsIfItCannotKeep = options.endsIfItCannotKeep;
        if (options.seed) game.drawFrom(*options.seed);
        game.takeUpWhatIsLeft();
        if (options.accounts != ":memory:") copies.emplace(accounts.database(), options.accounts);
        beat();
    }
    static tcp::endpoint at(const Options& options, int port) {
        boost::system::error_code error;
        const auto address = boost::asio::ip::make_address(options.address, error);
        if (error)
            throw Error("\"" + options.address +
                        "\" is no address of this machine, like 127.0.0.1 or 0.0.0.0.");
        return {address, static_cast<unsigned short>(port)};
    }

    void beat() {
        timer.expires_after(heartbeat);
        timer.async_wait([this](boost::system::error_code error) {
            if (error) return;
            if (mayStop && game.playerCount() == 0 && mayStop()) return loop.stop();
            if (endsIfItCannotKeep && !game.isKeeping()) return loop.stop();
            game.passTime();
            confirmSoon();
            beat();
        });
    }

    // Battles are fought again beside the loop. One that cannot be has brought nothing: else its attacker
    // would wait for ever, and the server would stumble over it again at each start.
    void judge(std::function<void()> work, std::function<void()> then) {
        boost::asio::post(judges, [this, work = std::move(work), then = std::move(then)] {
            std::string trouble;
            try {
                work();
            } catch (const std::exception& error) {
                trouble = error.what();
            }
            boost::asio::post(loop, [this, then, trouble] {
                if (!trouble.empty()) log(LoggerContexts::GAME, "A battle cannot be judged: " + trouble);
                then();
                confirmSoon();
            });
        });
    }

    // After all who have something to say now have said one thing.
    void confirmSoon() {
        if (std::exchange(isConfirming, true)) return;
        boost::asio::post(loop, [this] {
            isConfirming = false;
            game.confirm();
        });
    }

    Content content;
    Accounts accounts;
    std::optional<Copies> copies;
    GameService game;
    ChatService chat;
    ClientConnection::Listener gameListener, chatListener;

    WaitingRoom waitingRoom;  // ends after all who sit there
    boost::asio::io_context loop{1};
    bool isConfirming = false;
    std::function<bool()> mayStop;  // none: it goes on without players
    bool endsIfItCannotKeep = false;
    boost::asio::steady_timer timer{loop};
    Door gameDoor, chatDoor;
    WebService web;
    Strangers strangers{loop, accounts, web};
    HttpListener webDoor;
    boost::asio::thread_pool judges{1};  // ends before what it works on
};

Server::Server(const Options& options) : machine_(std::make_unique<Machine>(options)) {}
Server::~Server() = default;

int Server::webPort() const {
    return machine_->webDoor.port();
}
int Server::gamePort() const {
    return machine_->gameDoor.port();
}
int Server::chatPort() const {
    return machine_->chatDoor.port();
}
std::size_t Server::playerCount() const {
    return machine_->game.playerCount();
}

void Server::run() {
    machine_->loop.run();
    machine_->game.sendAllAway();
}
void Server::stop() {
    machine_->loop.stop();
}
void Server::stopWhenEmpty(std::function<bool()> mayStop) {
    boost::asio::post(machine_->loop, [this, mayStop = std::move(mayStop)] { machine_->mayStop = mayStop; });
}
void Server::poll() {
    machine_->game.passTime();
    machine_->confirmSoon();
    machine_->loop.poll();
}
