#pragma once

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <functional>
#include <list>
#include <memory>

#include "net/FrameCodecs.h"
#include "wire/Codec.h"
#include "wire/Envelope.h"

// A piece of bad network between the game and its server. It has the server's ports, at an address of its
// own, and passes on whatever comes, piece by piece.
class Relay {
public:
    static constexpr const char* host = "127.0.0.2";

    enum class Traffic { web, game };
    void open(int port, Traffic traffic) {
        const auto endpoint = [port](const char* address) {
            return tcp::endpoint(asio::ip::make_address(address), static_cast<unsigned short>(port));
        };
        doors_.emplace_back(network_, endpoint(host));
        accept(doors_.back(), endpoint("127.0.0.1"), traffic);
    }
    void poll() {
        network_.restart();
        network_.poll();
    }

    // Counts the pieces on all lines that begin from now on, in either direction. That one arrives by half,
    // and its line ends.
    void breakAtPiece(int number) {
        piecesUntilBreak_ = number;
        for (const std::weak_ptr<Pair>& pair : pairs_)
            if (const auto old = pair.lock()) {
                old->counts = false;
                if (old->traffic == Traffic::web)
                    old->close();  // else it would serve for the next question, too
            }
    }
    bool isStillToBreak() const { return piecesUntilBreak_ > 0; }
    bool counts = true;  // else pieces arrive whole, however many
    void breakAll() {
        for (const std::weak_ptr<Pair>& pair : pairs_)
            if (const auto open = pair.lock()) open->close();
    }

    // The next message of this kind, whoever says it, does not arrive: its line ends instead.
    void breakAt(wire::MessageTypes type) { lost_ = type; }
    bool isStillToLose() const { return lost_.has_value(); }

    // Sees each message of the server before the game does, answers of the web included.
    std::function<void(wire::GenericMessage&)> change;

private:
    using tcp = asio::ip::tcp;
    struct End {
        explicit End(tcp::socket s) : socket(std::move(s)) {}
        tcp::socket socket;
        Bytes piece = Bytes(1 << 20);  // of what comes from here, with room for whole messages
        Bytes passed;
        std::string web;  // answers of which a part is still missing
        std::vector<Bytes> envelopes;
        VarIntLengthFieldBasedFrameCodec codec{
            [this](auto frame) { envelopes.emplace_back(frame.begin(), frame.end()); }};
    };
    struct Pair : std::enable_shared_from_this<Pair> {
        Pair(tcp::socket c, tcp::socket s) : client(std::move(c)), server(std::move(s)) {}
        void close() {
            asio::error_code ignored;
            client.socket.close(ignored);
            server.socket.close(ignored);
        }
        End client, server;
        Traffic traffic = Traffic::web;
        bool counts = true;
    };

    void accept(tcp::acceptor& door, const tcp::endpoint& server, Traffic traffic) {
        door.async_accept([this, &door, server, traffic](asio::error_code error, tcp::socket client) {
            if (error) return;
            tcp::socket line(network_);
            line.connect(server);
            const auto pair = std::make_shared<Pair>(std::move(client), std::move(line));
            pair->traffic = traffic;
            pairs_.push_back(pair);
            pass(pair, pair->client, pair->server);
            pass(pair, pair->server, pair->client);
            accept(door, server, traffic);
        });
    }

    void pass(const std::shared_ptr<Pair>& pair, End& from, End& to) {
        from.socket.async_read_some(
            asio::buffer(from.piece), [=, this, &from, &to](asio::error_code error, std::size_t count) {
                if (error) return pair->close();
                bool breaks = counts && pair->counts && piecesUntilBreak_ > 0 && --piecesUntilBreak_ == 0;
                asio::const_buffer passed = asio::buffer(from.piece, breaks ? count / 2 : count);
                if (pair->traffic == Traffic::game && (lost_ || change)) {
                    const auto end = from.piece.begin() + static_cast<std::ptrdiff_t>(count);
                    from.codec.handleUpstream(Bytes(from.piece.begin(), end));
                    breaks |= !readMessages(from, &from == &pair->server);
                    passed = asio::buffer(from.passed);
                } else if (change && !breaks && &from == &pair->server) {
                    const auto end = from.piece.begin() + static_cast<std::ptrdiff_t>(count);
                    from.web.append(from.piece.begin(), end);
                    readWebAnswers(from);
                    passed = asio::buffer(from.passed);
                }
                asio::async_write(to.socket, passed,
                                  [=, this, &from, &to](asio::error_code failure, std::size_t) {
                                      if (failure || breaks) return pair->close();
                                      pass(pair, from, to);
                                  });
            });
    }

    // False if one of them is lost.
    bool readMessages(End& from, bool isServer) {
        from.passed.clear();
        for (const Bytes& envelope : std::exchange(from.envelopes, {})) {
            auto message = wire::decode<wire::GenericMessage>(envelope);
            if (lost_ == *message.type) {
                lost_.reset();
                return false;
            }
            if (isServer && change) change(message);
            const Bytes frame = from.codec.handleDownstream(wire::encode(message));
            from.passed.insert(from.passed.end(), frame.begin(), frame.end());
        }
        return true;
    }

    // Each says in its head how long its body is, and that changes, too.
    void readWebAnswers(End& from) {
        constexpr std::string_view endOfHead = "\r\n\r\n", lengthField = "Content-Length: ";
        from.passed.clear();
        while (true) {
            const std::size_t body = from.web.find(endOfHead) + endOfHead.size();
            const std::size_t length = from.web.find(lengthField) + lengthField.size();
            if (body < endOfHead.size()) return;
            const std::size_t count = std::stoul(from.web.substr(length));
            if (from.web.size() < body + count) return;
            std::string head = from.web.substr(0, body);
            Bytes answer(from.web.begin() + static_cast<std::ptrdiff_t>(body),
                         from.web.begin() + static_cast<std::ptrdiff_t>(body + count));
            from.web.erase(0, body + count);
            if (!answer.empty()) {
                auto message = wire::decode<wire::GenericMessage>(answer);
                change(message);
                answer = wire::encode(message);
                head.replace(length, head.find('\r', length) - length, std::to_string(answer.size()));
            }
            from.passed.insert(from.passed.end(), head.begin(), head.end());
            from.passed.insert(from.passed.end(), answer.begin(), answer.end());
        }
    }

    asio::io_context network_;
    std::list<tcp::acceptor> doors_;
    std::vector<std::weak_ptr<Pair>> pairs_;
    int piecesUntilBreak_ = 0;
    std::optional<wire::MessageTypes> lost_;
};
