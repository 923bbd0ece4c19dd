#include "game/PaidCommand.h"

#include <algorithm>

#include "base/i18n.h"
#include "data/StoreUtil.h"
#include "state/InterfaceEvents.h"
#include "state/UserInfo.h"
#include "ui/windows/PromptWindow.h"

int PaidCommand::missingGold(int cost) const {
    return std::max(0, cost - context().get<UserInfo>().getPrimaryResourceAmount());
}

int PaidCommand::priceOf(int cost, const Payment& payment, const JobTime* inTheWay) const {
    const int gold = payment.topOffResources ? StoreUtil::resourceToHardCurrency(missingGold(cost)) : 0;
    return gold + (payment.finishOngoingJob && inTheWay ? inTheWay->hardCurrencyToFinish() : 0);
}

bool PaidCommand::mayBeginAtOnce(int cost, const JobTime* inTheWay, const Answers& answers) {
    const int missing = missingGold(cost);
    const Payment payment{.topOffResources = missing > 0, .finishOngoingJob = inTheWay != nullptr};
    const int gems = priceOf(cost, payment, inTheWay);
    if (missing > 0 && inTheWay)
        askForGems(i18n1("ui.window.buymissingore.finishongoingdesc", std::to_string(missing)), gems,
                   answers.both);
    else if (missing > 0)
        askForGems(i18n1("ui.window.buymissingore.desc", std::to_string(missing)), gems, answers.topOff);
    else if (inTheWay)
        askForGems(i18n("ui.window.finishongoing.desc"), gems, answers.finishOngoing);
    else
        return true;
    return false;
}

bool PaidCommand::canPay(int cost, const Payment& payment, const JobTime* inTheWay) {
    return canPay(priceOf(cost, payment, inTheWay));
}
bool PaidCommand::canPay(int gems) {
    if (gems <= context().get<UserInfo>().gemAmount) return true;
    dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.notenoughcrystals")});
    return false;
}

void PaidCommand::askForGems(const std::string& question, int gems, const PreparedEvent& agreed) {
    dispatch(WindowEvent::SHOW, {gemPrompt(question, gems, agreed)});
}
