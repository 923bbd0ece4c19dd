#pragma once

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <functional>
#include <optional>

#include "base/VarInt.h"
#include "wire/AccountMessages.h"
#include "wire/Codec.h"
#include "wire/Envelope.h"
#include "wire/LoginMessages.h"
#include "wire/UserSnapshot.h"

// Clients without a picture: they say what the test wants and keep what they hear. While they wait for
// something they call `wait`, in which a server in the same process gets its turn.
using Wait = std::function<void()>;

// Plain bytes, there and back.
class Line {
public:
    Line(int port, Wait wait) : socket_(context_), wait_(std::move(wait)) {
        socket_.connect({asio::ip::address_v4::loopback(), static_cast<unsigned short>(port)});
        socket_.set_option(asio::ip::tcp::no_delay(true));
        socket_.non_blocking(true);
    }

    // Waits for room on the line. If it has ended, whoever listens for the answer will notice.
    void say(std::span<const std::uint8_t> bytes) {
        asio::error_code error;
        while (!bytes.empty() && (!error || error == asio::error::would_block)) {
            if (error) wait_();
            bytes = bytes.subspan(socket_.write_some(asio::buffer(bytes.data(), bytes.size()), error));
        }
    }
    Bytes heard;

    // False if the line has ended before, or nothing comes of it: a disk that is busy for others may well
    // take ten seconds.
    bool listenUntil(const std::function<bool()>& isEnough) {
        const auto patience = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!isEnough()) {
            if (isOver_ || std::chrono::steady_clock::now() > patience) return false;
            wait_();
            listen();
        }
        return true;
    }
    // What has come until now.
    void listen() {
        std::array<std::uint8_t, 65536> piece;
        asio::error_code error;
        const std::size_t count = socket_.read_some(asio::buffer(piece), error);
        heard.insert(heard.end(), piece.begin(), piece.begin() + static_cast<std::ptrdiff_t>(count));
        if (error && error != asio::error::would_block) isOver_ = true;
    }
    // The system holds back little of what is not heard.
    void becomeDeaf() { socket_.set_option(asio::socket_base::receive_buffer_size(4096)); }
    bool isCutOff() {
        return listenUntil([this] { return isOver_; });
    }

private:
    asio::io_context context_;
    asio::ip::tcp::socket socket_;
    Wait wait_;
    bool isOver_ = false;
};

inline Bytes framed(const Bytes& envelope) {
    ByteBuffer frame;
    generateVarint(frame, static_cast<std::int32_t>(envelope.size()));
    frame.write(envelope);
    return frame.bytes();
}

// One question to the web API. Nothing if it is answered by an error or an empty page.
inline std::optional<wire::GenericMessage> ask(int port, const Wait& wait, const Bytes& question,
                                               const std::string& languages = "*") {
    Line line(port, wait);
    const std::string head =
        "POST /api HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\nAccept-Language: " + languages +
        "\r\nContent-Length: " + std::to_string(question.size()) + "\r\n\r\n";
    line.say(Bytes(head.begin(), head.end()));
    line.say(question);
    line.isCutOff();
    const std::string answer(line.heard.begin(), line.heard.end());
    const std::size_t body = answer.find("\r\n\r\n");
    if (!answer.starts_with("HTTP/1.1 200") || body == std::string::npos || body + 4 == answer.size())
        return {};
    return wire::decode<wire::GenericMessage>(std::span(line.heard).subspan(body + 4));
}
template <class Answer>
Answer ask(int port, const Wait& wait, wire::MessageView question) {
    const auto answer = ask(port, wait, wire::inEnvelope(question));
    return answer ? wire::decode<Answer>(*answer->data) : Answer{};
}

// Whole messages.
class Caller {
public:
    enum class Server { game, chat };
    Caller(int port, Wait wait, Server server = Server::game)
        : line(port, std::move(wait)), isFramed_(server == Server::game) {}

    void say(wire::MessageView message) {
        const Bytes envelope = wire::inEnvelope(message);
        line.say(isFramed_ ? framed(envelope) : envelope);
    }
    // The next message of this kind; those before it are passed over.
    template <wire::Message Message>
    Message hear() {
        while (true) {
            const wire::GenericMessage next = hear();
            if (*next.type == Message::messageType) return wire::decode<Message>(*next.data);
        }
    }
    wire::GenericMessage hear() {
        std::optional<Bytes> envelope;
        if (!line.listenUntil([&] { return (envelope = nextEnvelope()).has_value(); }))
            throw Error("the server does not answer");
        return wire::decode<wire::GenericMessage>(*envelope);
    }

    // Nothing until the whole of it has been heard.
    std::optional<Bytes> nextEnvelope() {
        ByteBuffer in(line.heard);
        try {
            if (!isFramed_) {  // 08 <type> 12 <length> <data>
                in.readByte();
                parseVarint(in);
                in.readByte();
            }
            const auto length = static_cast<std::size_t>(parseVarint(in));
            const std::size_t begin = isFramed_ ? in.position : 0;
            in.read(length);
            const Bytes envelope(line.heard.begin() + static_cast<std::ptrdiff_t>(begin),
                                 line.heard.begin() + static_cast<std::ptrdiff_t>(in.position));
            line.heard.erase(line.heard.begin(),
                             line.heard.begin() + static_cast<std::ptrdiff_t>(in.position));
            return envelope;
        } catch (const EndOfData&) {
            return {};
        }
    }

    Line line;

private:
    bool isFramed_;
};

struct Account {
    std::int64_t id = 0;
    std::string token;
    int gamePort = 0, chatPort = 0;
};
// A new account, or one from an earlier visit.
inline Account logIn(int webPort, const Wait& wait, const Account& known = {}) {
    wire::AuthenticationMessage wish;
    wish.languageId = 1;
    if (known.id != 0) {
        wish.gameId = known.id;
        wish.gameToken = known.token;
    }
    const auto answer = ask<wire::WebAuthResponseMessage>(webPort, wait, wish);
    const wire::ClientConfiguration& config = *answer.config;
    return {*config.user->id, *config.user->gameToken, config.serverPort, *config.chatPort};
}

// Somebody who plays: logged in, with their city before their eyes.
class Citizen : public Caller {
public:
    Citizen(const Account& account, const Wait& wait) : Caller(account.gamePort, wait), id(account.id) {
        wire::ServerAuthMessage wish;
        wish.id = account.id;
        wish.gameToken = account.token;
        wish.deviceType = "test";
        say(wish);
        say(wire::UserStatusMessage{.id = account.id});
        city = *hear<wire::UserStatusResponseMessage>().snapshot;
    }
    const std::int64_t id;
    wire::UserSnapshot city;
};
