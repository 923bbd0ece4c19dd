#include "net/ServerMessages.h"

#include "base/Log.h"
#include "net/Routes.h"

namespace {
constexpr std::size_t longestTextInLog = 1000;
}

void ServerMessages::start() {
    connections_ += game->received.add([this](auto envelope) { receive(envelope); });
    connections_ += chat->received.add([this](auto envelope) { receive(envelope); });
}

void ServerMessages::sendOn(ServerConnection& connection, wire::MessageView message) {
    const std::string name(message.type.name());
    const auto type = typeOf(message.type);
    if (!type) throw Error("There is no type number for " + name);
    wire::GenericMessage envelope;
    envelope.type = *type;
    envelope.data = wire::encode(message);
    connection.write(wire::encode(envelope));
    // A battle sends these all the time.
    if (&message.type != &wire::AddBattleFragmentMessage::messageClass)
        log(LoggerContexts::NETWORK,
            connection.connectionId() + "-SEND: " + name + " " + wire::toText(message, longestTextInLog));
}

void ServerMessages::receive(std::span<const std::uint8_t> bytes) {
    const auto envelope = wire::decode<wire::GenericMessage>(bytes);
    const IncomingRoute* route = routeFor(*envelope.type);
    if (!route)
        return log(LoggerContexts::NETWORK, "Message map does not contain class for message type: " +
                                                std::to_string(static_cast<int>(*envelope.type)));
    const std::shared_ptr<void> message = route->message->make();
    wire::decode(*envelope.data, *route->message, message.get());
    log(LoggerContexts::NETWORK, "SERVER-RECV: " + std::string(route->message->name()) + " " +
                                     wire::toText({*route->message, message.get()}, longestTextInLog));
    if (route->onlyInCity && !showsHomeCity()) return;
    if (const auto handler = handlers_.find(route->message); handler != handlers_.end())
        handler->second(message.get());
}
