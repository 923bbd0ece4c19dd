#pragma once

#include <string>
#include <string_view>

#include "base/Log.h"
#include "context/Command.h"
#include "net/ServerMessages.h"
#include "wire/ResultCodes.h"

// The server said no. Whoever asked learns it by the class of the answer, and lets the player try again.
struct RefusalEvent {
    const wire::MessageClass* answer = nullptr;

    template <class Answer>
    bool isOf() const {
        return answer == &Answer::messageClass;
    }
    static const EventType<RefusalEvent> REFUSED;
};
inline constexpr EventType<RefusalEvent> RefusalEvent::REFUSED{"requestRefused"};

// Takes in what the server says. A refusal is told to the player and changes nothing.
class AnswerCommand : public PCommand {
protected:
    using PCommand::PCommand;

    // An answer that lacks one of the needed parts grants nothing either.
    template <class Answer, class... Part>
    bool isRefused(const Answer& answer, const Part&... needed) {
        const wire::ResultCodes code = resultOf(answer.resultCode);
        if (code == wire::ResultCodes::RESULT_SUCCESS && (needed.has_value() && ...)) return false;
        dispatch(ResultCodeHandleEvent::HANDLE_RESULT_CODE, {static_cast<int>(code)});
        dispatch(RefusalEvent::REFUSED, {&Answer::messageClass});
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

// For answers that only matter when they say no: what they grant comes as a notice.
template <class Answer>
class RefusalCommand : public AnswerCommand {
public:
    using AnswerCommand::AnswerCommand;
    void execute(const Answer& answer) { isRefused(answer); }
};
