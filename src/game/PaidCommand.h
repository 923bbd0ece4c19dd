#pragma once

#include <functional>

#include "context/Command.h"
#include "state/Jobs.h"
#include "state/Payment.h"
#include "ui/windows/PromptWindow.h"

struct UserInfo;

// A wish that costs gold and may have to wait for a running job. The player may buy both out of the way with
// gems, and is asked first. The server works out all prices again.
class PaidCommand : public PCommand {
protected:
    using PCommand::PCommand;

    // Looks a job up anew each time, since a question about it may outlive it. Null if there is none.
    using FindJob = std::function<const JobTime*()>;
    // True if the wish can begin as it is paid for. Else the player has been told why not, or has been asked:
    // who agrees sends the same wish again, with the gems in its payment. The job has to end first.
    template <class Wish>
    bool mayBegin(
        const EventType<Wish>& type, Wish wish, int cost, const FindJob& findJob = [] { return nullptr; }) {
        const JobTime* job = findJob();
        // Worked out anew: gold, gems and the other job have moved on since the question.
        if (wish.payment.needsGems()) return canPay(priceOf(missingGold(cost), wish.payment, job));
        wish.payment = {.topOffResources = missingGold(cost) > 0, .finishOngoingJob = job != nullptr};
        if (!wish.payment.needsGems()) return true;
        askToPay(cost, wish.payment, findJob, {type, wish});
        return false;
    }
    // Else the player has been told.
    [[nodiscard]] bool canPay(int gems);
    void askToFinish(const FindJob& findJob, const PreparedEvent& agreed);

    Needs<UserInfo> user{this};

private:
    int missingGold(int cost) const;
    static int priceOf(int missingGold, const Payment& payment, const JobTime* job);
    void askToPay(int cost, const Payment& payment, const FindJob& findJob, const PreparedEvent& agreed);
};
