#pragma once

#include <functional>
#include <map>
#include <unordered_map>

#include "base/Signal.h"
#include "context/Command.h"
#include "context/Context.h"
#include "net/ServerConnection.h"
#include "wire/Codec.h"
#include "wire/ResultCodes.h"

// The road of every message to and from the game and chat servers. A record goes out in its envelope; one
// that comes in runs its handler at once, if it is of use at that moment. Most answers need none: what they
// grant comes as a notice, and a refusal is told anyway.
class ServerMessages : public Service {
public:
    using Service::Service;
    void start() override;

    void send(wire::MessageView message) { sendOn(*game, message); }
    void sendToChat(wire::MessageView message) { sendOn(*chat, message); }

    // One handler for each class of messages: a command with execute(const Message&), or any function.
    template <class Message, class Command>
    void map() {
        on<Message>(
            [this](const Message& message) { std::make_shared<Command>(context())->execute(message); });
    }
    template <class Message>
    void on(std::function<void(const Message&)> handler) {
        handlers_[&Message::messageClass] = [handler = std::move(handler)](const void* message) {
            handler(*static_cast<const Message*>(message));
        };
    }
    // Not even a refusal is told.
    template <class Answer>
    void ignore() {
        on<Answer>([](const Answer&) {});
    }

    // Tells the player why the server said no, and whoever asked that they may try again.
    void refuse(const wire::MessageClass& answer, wire::ResultCodes code);

    // For who waits for the answer.
    Signal<const wire::MessageClass&> sent;

    // Before there is a city, nobody can take in what happens to it.
    enum class Scene { none, homeCity, other };
    std::function<Scene()> scene = [] { return Scene::none; };

private:
    void sendOn(ServerConnection& connection, wire::MessageView message);
    void receive(std::span<const std::uint8_t> envelope);
    bool isOfUse(const wire::MessageClass& message);

    std::unordered_map<const wire::MessageClass*, std::function<void(const void*)>> handlers_;
    std::map<const wire::MessageClass*, int> awaited_;
    Connections connections_;
    Needs<GameServerConnection> game{this};
    Needs<ChatServerConnection> chat{this};
    Needs<EventBus> bus{this};
};

// The server said no. Whoever asked learns it by the class of the answer, and lets the player try again.
struct RefusalEvent {
    const wire::MessageClass* answer = nullptr;

    template <class Answer>
    bool isOf() const {
        return answer == &Answer::messageClass;
    }
    static const EventType<RefusalEvent> REFUSED;
};
inline constexpr EventType<RefusalEvent> RefusalEvent::REFUSED{"requestRefused"};

// Some answers may leave their code out, which means that all is well.
inline wire::ResultCodes resultOf(wire::ResultCodes code) {
    return code;
}
inline wire::ResultCodes resultOf(const wire::Optional<wire::ResultCodes>& code) {
    return *code;
}

// Tells the player why the server said no.
struct ResultCodeHandleEvent {
    int resultCode = 0;
    double delay = 0;  // seconds

    static const EventType<ResultCodeHandleEvent> HANDLE_RESULT_CODE;
};
inline constexpr EventType<ResultCodeHandleEvent> ResultCodeHandleEvent::HANDLE_RESULT_CODE{
    "handleResultCode"};
