/*
 * Moves records between the game and its two connections. An outgoing record is put in an
 * envelope, written, and counted if it is a question whose answer must be awaited. An incoming
 * envelope is decoded, matched to a class and unpacked, then isOfUse() decides whether it reaches
 * its handler or is dropped. Both connections share one handler table and one count of awaited
 * answers. Nothing is queued, so a handler has to be mapped before its message arrives, and
 * start() has to run before anything is heard.
 */
#include "net/ServerMessages.h"

#include <algorithm>

#include "base/Log.h"
#include "net/Envelope.h"
#include "wire/BattleMessages.h"
#include "wire/ForeignCity.h"
#include "wire/LoginMessages.h"
#include "wire/UserSnapshot.h"
#include "wire/WireForm.h"

using LoggerContexts::NETWORK;

namespace {

// What puts everything in a new place. Nobody gets such an answer without its question.
struct Question {
    const wire::MessageClass* itself;
    const wire::MessageClass* answer;
};
constexpr Question greatQuestions[] = {
    {&wire::ServerAuthMessage::messageClass, &wire::ServerAuthResponseMessage::messageClass},
    {&wire::UserStatusMessage::messageClass, &wire::UserStatusResponseMessage::messageClass},
    {&wire::GetBattleDetailMessage::messageClass, &wire::GetBattleDetailResponseMessage::messageClass},
};

// Finds the code by field name, so it works on a record whose type is known only at run time. A
// class without such a field counts as a success.
wire::ResultCodes resultOf(const wire::MessageClass& type, const void* message) {
    for (const wire::FieldInfo& field : type.fields())
        if (field.name == "resultCode") return wire::member<wire::ResultCodes>(message, field.offset);
    return wire::ResultCodes::RESULT_SUCCESS;
}

}  // namespace

void ServerMessages::start() {
    connections_ += game->received.add([this](auto envelope) { receive(envelope); });
    connections_ += chat->received.add([this](auto envelope) { receive(envelope); });
}

void ServerMessages::sendOn(ServerConnection& connection, wire::MessageView message) {
    const std::string& id = connection.connectionId();
    connection.write(inEnvelope(serverMessageMap, message, id + "-"));
    // Clearing comes before counting, so the login's own question survives it: two open battle
    // questions are forgotten, and just one login answer is awaited.
    if (&message.type == &wire::ServerAuthMessage::messageClass) awaited_.clear();  // a new session
    for (const Question& question : greatQuestions)
        if (question.itself == &message.type) ++awaited_[question.answer];
    if (isAnswered(message.type)) connection.awaitAnswer();
    sent.dispatch(message.type);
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
    // A mapped handler gets refusals too and has to look at the code itself. The code is examined
    // here only when no handler is mapped.
    if (const auto handler = handlers_.find(type); handler != handlers_.end())
        handler->second(message.get());
    else if (const auto code = resultOf(*type, message.get()); code != wire::ResultCodes::RESULT_SUCCESS)
        refuse(*type, code);
}

void ServerMessages::refuse(const wire::MessageClass& answer, wire::ResultCodes code) {
    bus->dispatch(ResultCodeHandleEvent::HANDLE_RESULT_CODE, {static_cast<int>(code)});
    bus->dispatch(RefusalEvent::REFUSED, {&answer});
}

bool ServerMessages::isOfUse(const wire::MessageClass& message) {
    if (std::ranges::find(greatQuestions, &message, &Question::answer) != std::end(greatQuestions)) {
        int& awaited = awaited_[&message];
        // Returns the count from before the decrement, so 2 gives true and leaves 1. At 0 the
        // answer is logged and dropped, whatever the scene.
        if (awaited > 0) return awaited--;
        log(NETWORK, "Nobody has asked for this " + std::string(message.name()));
        return false;
    }
    if (isOnlyForHomeCity(message)) return scene() == Scene::homeCity;
    return scene() != Scene::none || isOfUseWithoutCity(message);
}
