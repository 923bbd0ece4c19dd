#pragma once

#include <functional>
#include <optional>
#include <string>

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
    // What has to end before the wish can begin.
    struct Busy {
        FindJob job = [] { return nullptr; };
        std::string who = {};  // in the player's language: "Your builder"
    };
    // True if the wish can begin as it is paid for. Else the player has been told why not, or has been asked:
    // who agrees sends the same wish again, with the gems in its payment.
    template <class Wish>
    bool mayBegin(const EventType<Wish>& type, Wish wish, int cost, const Busy& busy) {
        const JobTime* job = busy.job();
        // Worked out anew: gold, gems and the other job have moved on since the question.
        if (wish.payment.needsGems()) return canPay(priceOf(missingGold(cost), wish.payment, job));
        wish.payment = {.topOffResources = missingGold(cost) > 0, .finishOngoingJob = job != nullptr};
        if (!wish.payment.needsGems()) return true;
        askToPay(cost, wish.payment, busy, {type, wish});
        return false;
    }
    // Else the player has been told.
    [[nodiscard]] bool canPay(int gems);
    // The question goes when there is no offer any more.
    void askForGems(const std::function<std::optional<GemOffer>()>& offer, const PreparedEvent& agreed);
    void askToFinish(const FindJob& find, const PreparedEvent& agreed);

    Needs<UserInfo> user{this};

private:
    int missingGold(int cost) const;
    static int priceOf(int missingGold, const Payment& payment, const JobTime* job);
    void askToPay(int cost, const Payment& payment, const Busy& busy, const PreparedEvent& agreed);
};
