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
#include "wire/Messages.h"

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
    void breakAll() {
        for (const std::weak_ptr<Pair>& pair : pairs_)
            if (const auto open = pair.lock()) open->close();
    }

    // Sees each message of the game server before the game does.
    std::function<void(wire::GenericMessage&)> change;

private:
    using tcp = asio::ip::tcp;
    struct Pair : std::enable_shared_from_this<Pair> {
        Pair(tcp::socket c, tcp::socket s) : client(std::move(c)), server(std::move(s)) {}
        void close() {
            asio::error_code ignored;
            client.close(ignored);
            server.close(ignored);
        }
        tcp::socket client, server;
        Bytes question = Bytes(1 << 20), answer = question;  // room for whole messages
        Traffic traffic = Traffic::web;
        bool counts = true;
        Bytes changed;
        std::vector<Bytes> envelopes;
        VarIntLengthFieldBasedFrameCodec codec{
            [this](auto frame) { envelopes.emplace_back(frame.begin(), frame.end()); }};
    };

    void accept(tcp::acceptor& door, const tcp::endpoint& server, Traffic traffic) {
        door.async_accept([this, &door, server, traffic](asio::error_code error, tcp::socket client) {
            if (error) return;
            tcp::socket line(network_);
            line.connect(server);
            const auto pair = std::make_shared<Pair>(std::move(client), std::move(line));
            pair->traffic = traffic;
            pairs_.push_back(pair);
            pass(pair, pair->client, pair->server, pair->question);
            pass(pair, pair->server, pair->client, pair->answer);
            accept(door, server, traffic);
        });
    }

    void pass(const std::shared_ptr<Pair>& pair, tcp::socket& from, tcp::socket& to, Bytes& piece) {
        from.async_read_some(
            asio::buffer(piece), [=, this, &from, &to, &piece](asio::error_code error, std::size_t count) {
                if (error) return pair->close();
                const bool breaks = pair->counts && piecesUntilBreak_ > 0 && --piecesUntilBreak_ == 0;
                asio::const_buffer passed = asio::buffer(piece, breaks ? count / 2 : count);
                if (change && pair->traffic == Traffic::game && &from == &pair->server) {
                    pair->changed = changed(
                        *pair, Bytes(piece.begin(), piece.begin() + static_cast<std::ptrdiff_t>(count)));
                    passed = asio::buffer(pair->changed);
                }
                asio::async_write(to, passed,
                                  [=, this, &from, &to, &piece](asio::error_code failure, std::size_t) {
                                      if (failure || breaks) return pair->close();
                                      pass(pair, from, to, piece);
                                  });
            });
    }

    Bytes changed(Pair& pair, const Bytes& piece) const {
        Bytes all;
        pair.codec.handleUpstream(piece);
        for (const Bytes& envelope : std::exchange(pair.envelopes, {})) {
            auto message = wire::decode<wire::GenericMessage>(envelope);
            change(message);
            const Bytes frame = pair.codec.handleDownstream(wire::encode(message));
            all.insert(all.end(), frame.begin(), frame.end());
        }
        return all;
    }

    asio::io_context network_;
    std::list<tcp::acceptor> doors_;
    std::vector<std::weak_ptr<Pair>> pairs_;
    int piecesUntilBreak_ = 0;
};
