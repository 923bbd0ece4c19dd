#pragma once

#include "net/ServerMessages.h"
#include "velum/controls/Control.h"

// From the moment a question has left for the server until its answer is here, the button that asks it
// sleeps: a second tap would ask, or pay, once more. It stays awake when nothing was sent, be it that the tap
// was refused at once or that the player is asked something first. One line in a mediator does it:
//
//     sleepUntilAnswered<wire::UpgradeBuildingMessage, wire::UpgradeBuildingResponseMessage>(
//         *messages, view.button(), connections_);
template <class Question, class Answer>
void sleepUntilAnswered(ServerMessages& messages, velum::Control& button, Connections& whileItLives) {
    const auto setEnabledAt = [&](Signal<const wire::MessageClass&>& signal, const wire::MessageClass& which,
                                  bool enabled) {
        whileItLives += signal.add([&button, &which, enabled](const wire::MessageClass& message) {
            if (&message == &which) button.setEnabled(enabled);
        });
    };
    setEnabledAt(messages.sent, Question::messageClass, false);
    setEnabledAt(messages.answered, Answer::messageClass, true);
}
