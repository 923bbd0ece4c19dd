#include "game/PaidCommand.h"

#include <algorithm>

#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "data/StoreUtil.h"
#include "state/InterfaceEvents.h"
#include "ui/windows/PromptWindow.h"

int PaidCommand::missingGold(int cost) const {
    return std::max(0, cost - user->getPrimaryResourceAmount());
}

int PaidCommand::priceOf(int cost, const Payment& payment, const JobTime* inTheWay) const {
    const int gold = payment.topOffResources ? StoreUtil::resourceToHardCurrency(missingGold(cost)) : 0;
    return gold + (payment.finishOngoingJob && inTheWay ? inTheWay->hardCurrencyToFinish() : 0);
}

void PaidCommand::askToPay(int cost, const Payment& payment, const JobTime* inTheWay,
                           const PreparedEvent& agreed) {
    const char* question = !payment.topOffResources    ? "ui.window.finishongoing.desc"
                           : !payment.finishOngoingJob ? "ui.window.buymissingore.desc"
                                                       : "ui.window.buymissingore.finishongoingdesc";
    askForGems(i18n1(question, NumberUtil::format(missingGold(cost))), priceOf(cost, payment, inTheWay),
               agreed);
}

bool PaidCommand::canPay(int gems) {
    if (gems <= user->gemAmount) return true;
    dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.notenoughcrystals")});
    return false;
}

void PaidCommand::askForGems(const std::string& question, int gems, const PreparedEvent& agreed) {
    dispatch(WindowEvent::SHOW, {gemPrompt(question, gems, agreed)});
}
