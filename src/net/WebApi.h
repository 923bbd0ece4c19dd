#pragma once

#include <functional>
#include <memory>

#include "context/Context.h"
#include "net/Alerts.h"
#include "net/ServerMessages.h"
#include "wire/Codec.h"
#include "wire/ResultCodes.h"

// The web API: each request gets its own answer, and any number may be under way. There is no second
// try: if the server cannot be reached, the player is told.
class WebApi : public Service {
public:
    using Service::Service;

    // `then` gets the answer, or null if what came was no such answer.
    template <class Answer>
    void post(wire::MessageView request, std::function<void(const Answer*)> then) {
        send(request, &Answer::messageClass,
             [then = std::move(then)](const void* answer) { then(static_cast<const Answer*>(answer)); });
    }
    // Whether the player did not get what they wanted; then they are told why.
    template <class Answer>
    bool isRefused(const Answer* answer) {
        const auto code = answer ? resultOf(answer->resultCode) : wire::ResultCodes::RESULT_FAIL_GENERIC;
        if (code == wire::ResultCodes::RESULT_SUCCESS) return false;
        bus->dispatch(ResultCodeHandleEvent::HANDLE_RESULT_CODE, {static_cast<int>(code)});
        return true;
    }
    // For what nobody answers.
    void tell(wire::MessageView request) { send(request, nullptr, {}); }

private:
    using Then = std::function<void(const void*)>;
    void send(wire::MessageView request, const wire::MessageClass* expected, Then then);
    void receive(const Bytes& body, const wire::MessageClass* expected, const Then& then);

    Connections answers_;  // end with this run of the game
    Needs<Alerts> alerts{this};
    Needs<EventBus> bus{this};
};
