/*
 * Sends a request by HTTP and hands the unpacked answer to the callback given with it. Each
 * request carries its own expected class and callback in its closure, so answers may arrive in any
 * order. The callback is not run when the request fails or the server is under maintenance; then
 * an alert is all that happens.
 */
#include "net/WebApi.h"

#include "base/Log.h"
#include "net/Envelope.h"
#include "platform/Device.h"
#include "platform/Http.h"
#include "services/DocumentConfiguration.h"

using LoggerContexts::NETWORK;

void WebApi::send(wire::MessageView request, const wire::MessageClass* expected, Then then) {
    const Bytes envelope = inEnvelope(webMessageMap, request, "");
    log(NETWORK, "WEB-SEND: " + logText(request));
    const auto url =
        context().get<DocumentConfiguration>().getParameter(DocumentConfiguration::WEB_API_END_POINT_URL);
    platform::httpPost(
        url.value_or(""), envelope, answers_,
        [this, expected, then = std::move(then)](platform::HttpAnswer&& answer) {
            if (answer.isCompleted()) return receive(answer.bytes, expected, then);
            log(NETWORK, "WEB-ERROR: " + answer.error);
            alerts->webApiOutOfReach();
        },
        {{"Content-Type", "application/octet-stream"}, {"Accept-Language", platform::device::languages()}});
}

void WebApi::receive(const Bytes& body, const wire::MessageClass* expected, const Then& then) {
    std::shared_ptr<void> answer;
    try {
        const auto envelope = wire::decode<wire::GenericMessage>(body);
        if (*envelope.underMaintenance) return alerts->maintenance();
        if (const wire::MessageClass* type = webMessageMap.classOf(*envelope.type)) {
            answer = takeOut(envelope, *type);
            // The callback casts the pointer to the expected class without asking, so a record of
            // another class must become null first.
            log(NETWORK, "WEB-RECV: " + logText({*type, answer.get()}));
            // A parse error, for example.
            if (type != expected) answer.reset();
        } else if (then) {
            log(NETWORK,
                "WEB-ERROR: No class for message type " + std::to_string(static_cast<int>(*envelope.type)));
        }
    } catch (const Error& error) {
        answer.reset();
        log(NETWORK, std::string("WEB-ERROR: ") + error.what());
    }
    // This stands outside the try block, so an error thrown by the callback is not taken for an
    // unreadable answer.
    if (then) then(answer.get());
}
