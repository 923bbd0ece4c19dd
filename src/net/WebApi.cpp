#include "net/WebApi.h"

#include "base/Log.h"
#include "net/Routes.h"
#include "platform/Http.h"
#include "services/DocumentConfiguration.h"

namespace {
constexpr std::size_t longestTextInLog = 1000;
}

void WebApi::send(wire::MessageView request, const wire::MessageClass* expected,
                  std::function<void(const void*)> then) {
    const auto type = typeOf(request.type);
    if (!type) throw Error("There is no type number for " + std::string(request.type.name()));
    log(LoggerContexts::NETWORK,
        "WEB-SEND: " + std::string(request.type.name()) + " " + wire::toText(request, longestTextInLog));
    wire::GenericMessage envelope;
    envelope.type = *type;
    envelope.data = wire::encode(request);
    const std::string url = context()
                                .get<DocumentConfiguration>()
                                .getParameter(DocumentConfiguration::WEB_API_END_POINT_URL)
                                .value_or("");
    platform::httpPost(
        url, wire::encode(envelope),
        [this, alive = alive_, expected, then = std::move(then)](platform::HttpAnswer&& answer) {
            if (!*alive) return;  // the game has started again meanwhile
            if (answer.isCompleted()) return receive(answer.bytes, expected, then);
            log(LoggerContexts::NETWORK, "WEB-ERROR: " + answer.error);
            alerts->disconnected();
        });
}

void WebApi::receive(const Bytes& body, const wire::MessageClass* expected,
                     const std::function<void(const void*)>& then) {
    std::shared_ptr<void> answer;
    try {
        const auto envelope = wire::decode<wire::GenericMessage>(body);
        if (*envelope.underMaintenance) return alerts->maintenance();
        if (!expected) return;
        const IncomingRoute* route = routeFor(*envelope.type);
        if (!route || route->message != expected)
            throw Error("type " + std::to_string(static_cast<int>(*envelope.type)));
        answer = route->message->make();
        wire::decode(*envelope.data, *route->message, answer.get());
        log(LoggerContexts::NETWORK, "WEB-RECV: " + std::string(route->message->name()) + " " +
                                         wire::toText({*route->message, answer.get()}, longestTextInLog));
    } catch (const Error& error) {
        answer.reset();
        log(LoggerContexts::NETWORK,
            std::string("WEB-ERROR: not the answer that was asked for: ") + error.what());
    }
    if (then) then(answer.get());
}
