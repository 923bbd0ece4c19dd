#pragma once

#include "context/Command.h"
#include "state/Jobs.h"

// How a wish is paid for when gold is short or another job stands in its way.
struct Payment {
    bool topOffResources = false;   // gems for the gold that is missing
    bool finishOngoingJob = false;  // gems for the job that has to end first
};

namespace Payments {
inline constexpr Payment withGold{}, withGems{.topOffResources = true},
    finishingFirst{.finishOngoingJob = true}, withAll{.topOffResources = true, .finishOngoingJob = true};
}

// A wish that costs gold and may have to wait for a running job. The player may buy both out of the way with
// gems, and is asked first. The server works out all prices again.
class PaidCommand : public PCommand {
protected:
    using PCommand::PCommand;

    // What follows when the player agrees.
    struct Answers {
        PreparedEvent topOff, finishOngoing, both;
    };
    // Else the player has been asked.
    bool mayBeginAtOnce(int cost, const JobTime* inTheWay, const Answers& answers);
    // Else the player has been told. Worked out anew: gold, gems and the other job have moved on since the
    // question.
    bool canPay(int cost, const Payment& payment, const JobTime* inTheWay);
    bool canPay(int gems);
    void askForGems(const std::string& question, int gems, const PreparedEvent& agreed);

private:
    int missingGold(int cost) const;
    int priceOf(int cost, const Payment& payment, const JobTime* inTheWay) const;
};
