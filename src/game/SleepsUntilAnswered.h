#pragma once

#include <concepts>

#include "net/ServerMessages.h"
#include "velum/controls/Control.h"

// From the moment a question has left for the server until its answer is here, the button that asks it
// sleeps: a second tap would ask, or pay, once more. It stays awake when nothing was sent, be it that the tap
// was refused at once or that the player is asked something first. One line in a mediator does it:
//
//     sleepUntilAnswered<wire::UpgradeBuildingMessage, wire::UpgradeBuildingResponseMessage>(
//         *messages, view.button(), connections_);
//
// Where buttons come and go, a function finds the one that is there; null if there is none.
template <class Question, class Answer, std::invocable FindButton>
void sleepUntilAnswered(ServerMessages& messages, FindButton find, Connections& whileItLives) {
    const auto setEnabledAt = [&](Signal<const wire::MessageClass&>& signal, const wire::MessageClass& which,
                                  bool enabled) {
        whileItLives += signal.add([find, &which, enabled](const wire::MessageClass& message) {
            if (&message != &which) return;
            if (velum::Control* button = find()) button->setEnabled(enabled);
        });
    };
    setEnabledAt(messages.sent, Question::messageClass, false);
    setEnabledAt(messages.answered, Answer::messageClass, true);
}
template <class Question, class Answer>
void sleepUntilAnswered(ServerMessages& messages, velum::Control& button, Connections& whileItLives) {
    sleepUntilAnswered<Question, Answer>(
        messages, [&button] { return &button; }, whileItLives);
}
