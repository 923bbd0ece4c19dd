#pragma once

#include "net/ServerMessages.h"
#include "velum/controls/Control.h"

// From the moment a question has left for the server, the button that asks it sleeps: a second tap would ask,
// or pay, once more. Only a refusal wakes it, since what is granted takes the button away. It stays awake
// when nothing was sent, be it that the tap was refused at once or that the player is asked something first.
// `button` finds it each time anew, or gives null. One line in a mediator does it:
//
//     sleepUntilRefused<wire::UpgradeBuildingMessage, wire::UpgradeBuildingResponseMessage>(
//         context(), connections_, [this] { return &view.button(); });
template <class Question, class Answer, class Find>
void sleepUntilRefused(Context& context, Connections& whileItLives, Find button) {
    const auto enable = [button](bool enabled) {
        if (velum::Control* found = button()) found->setEnabled(enabled);
    };
    whileItLives += context.get<ServerMessages>().sent.add([enable](const wire::MessageClass& question) {
        if (&question == &Question::messageClass) enable(false);
    });
    whileItLives +=
        context.get<EventBus>().listen(RefusalEvent::REFUSED, [enable](const RefusalEvent& refusal) {
            if (refusal.isOf<Answer>()) enable(true);
        });
}
