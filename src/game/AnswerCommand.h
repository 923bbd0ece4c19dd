#pragma once

#include <string>
#include <string_view>

#include "base/Log.h"
#include "context/Command.h"
#include "net/ServerMessages.h"
#include "wire/ResultCodes.h"

// Takes in what the server says. A refusal is told to the player and changes nothing.
class AnswerCommand : public PCommand {
protected:
    using PCommand::PCommand;

    // An answer that lacks one of the needed parts grants nothing either.
    template <class Answer, class... Part>
    bool isRefused(const Answer& answer, const Part&... needed) {
        const wire::ResultCodes code = resultOf(answer.resultCode);
        if (code == wire::ResultCodes::RESULT_SUCCESS && (needed.has_value() && ...)) return false;
        context().get<ServerMessages>().refuse(Answer::messageClass, code);
        return true;
    }

    // News of something that is not there are passed over.
    template <class Found>
    static bool isKnown(const Found& found, std::string_view what, int id) {
        if (!found)
            log(LoggerContexts::GAME, "News of an unknown " + std::string(what) + ": " + std::to_string(id));
        return static_cast<bool>(found);
    }
};
