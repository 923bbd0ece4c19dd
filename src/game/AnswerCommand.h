#pragma once

#include "context/Command.h"
#include "net/ServerMessages.h"

// Takes in an answer of the server. A refusal is told to the player and changes nothing.
class AnswerCommand : public PCommand {
protected:
    using PCommand::PCommand;

    template <class Answer>
    bool isRefused(const Answer& answer) {
        const wire::ResultCodes code = resultOf(answer.resultCode);
        if (code == wire::ResultCodes::RESULT_SUCCESS) return false;
        dispatch(ResultCodeHandleEvent::HANDLE_RESULT_CODE, {static_cast<int>(code)});
        return true;
    }

private:
    static wire::ResultCodes resultOf(wire::ResultCodes code) { return code; }
    static wire::ResultCodes resultOf(const wire::Optional<wire::ResultCodes>& code) { return *code; }
};

// For answers that only matter when they say no: what they grant comes as a notice.
template <class Answer>
class RefusalCommand : public AnswerCommand {
public:
    using AnswerCommand::AnswerCommand;
    void execute(const Answer& answer) { isRefused(answer); }
};
