#include "net/Envelope.h"

#include "base/Log.h"

Bytes inEnvelope(const MessageMap& map, wire::MessageView message, const std::string& sender) {
    if (!map.mayBeSent(message.type)) {
        log(LoggerContexts::NETWORK, sender + "ERROR : Message Class " + std::string(message.type.name()) +
                                         " is not mapped to any type in " + std::string(map.filledBy) + "!");
        throw Error(std::string(message.type.name()) + " cannot be sent this way");
    }
    return wire::inEnvelope(message);
}

std::shared_ptr<void> takeOut(const wire::GenericMessage& envelope, const wire::MessageClass& type) {
    if (!envelope.data) throw Error("There is no " + std::string(type.name()) + " in the envelope");
    std::shared_ptr<void> message = type.make();
    wire::decode(*envelope.data, type, message.get());
    return message;
}

std::string logText(wire::MessageView message) {
    constexpr std::size_t longestText = 1000, longestLine = 100'000;
    std::string line = std::string(message.type.name()) + " " + wire::toText(message, longestText);
    if (line.size() > longestLine) line.replace(longestLine, std::string::npos, "…");
    return line;
}
