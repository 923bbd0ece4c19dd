#include "net/ServerMessages.h"

#include "base/Log.h"
#include "net/Envelope.h"

using LoggerContexts::NETWORK;

void ServerMessages::start() {
    connections_ += game->received.add([this](auto envelope) { receive(envelope); });
    connections_ += chat->received.add([this](auto envelope) { receive(envelope); });
}

void ServerMessages::sendOn(ServerConnection& connection, wire::MessageView message) {
    const std::string& id = connection.connectionId();
    connection.write(inEnvelope(serverMessageMap, message, id + "-"));
    if (&message.type == &wire::ServerAuthMessage::messageClass)
        awaited_ = {{&wire::ServerAuthResponseMessage::messageClass, 1},
                    {&wire::UserStatusResponseMessage::messageClass, 0}};
    if (&message.type == &wire::UserStatusMessage::messageClass)
        ++awaited_[&wire::UserStatusResponseMessage::messageClass];
    // A battle sends these all the time.
    if (&message.type == &wire::AddBattleFragmentMessage::messageClass) return;
    log(NETWORK, id + "-SEND: " + logText(message));
}

void ServerMessages::receive(std::span<const std::uint8_t> bytes) {
    const auto envelope = wire::decode<wire::GenericMessage>(bytes);
    const wire::MessageClass* type = serverMessageMap.classOf(*envelope.type);
    if (!type)
        return log(NETWORK, "Message map does not contain class for message type: " +
                                std::to_string(static_cast<int>(*envelope.type)));
    const std::shared_ptr<void> message = takeOut(envelope, *type);
    log(NETWORK, "SERVER-RECV: " + logText({*type, message.get()}));
    if (!isOfUse(*type)) return;
    if (const auto handler = handlers_.find(type); handler != handlers_.end()) handler->second(message.get());
}

bool ServerMessages::isOfUse(const wire::MessageClass& message) {
    if (const auto answer = awaited_.find(&message); answer != awaited_.end()) {
        if (answer->second > 0) return answer->second--;
        log(NETWORK, "Nobody has asked for this " + std::string(message.name()));
        return false;
    }
    if (isOnlyForHomeCity(message.number())) return scene() == Scene::homeCity;
    return scene() != Scene::none || isOfUseWithoutCity(message.number());
}
