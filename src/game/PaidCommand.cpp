#include "game/PaidCommand.h"

#include <algorithm>

#include "base/i18n.h"
#include "data/StoreUtil.h"
#include "state/InterfaceEvents.h"
#include "state/UserInfo.h"

int PaidCommand::missingGold(int cost) const {
    return std::max(0, cost - user->getPrimaryResourceAmount());
}

int PaidCommand::priceOf(int missingGold, const Payment& payment, const JobTime* job) {
    return StoreUtil::resourceToHardCurrency(missingGold) +
           (payment.finishOngoingJob && job ? job->hardCurrencyToFinish() : 0);
}

void PaidCommand::askToPay(int cost, const Payment& payment, const FindJob& findJob,
                           const PreparedEvent& agreed) {
    const int missing = missingGold(cost);
    const std::string question =
        !payment.topOffResources
            ? i18n("ui.window.finishongoing.desc")
            : i18n1(payment.finishOngoingJob ? "ui.window.buymissingore.finishongoingdesc"
                                             : "ui.window.buymissingore.desc",
                    std::to_string(missing));
    const auto matters = [cost, payment, findJob, &my = *user] {
        return (payment.topOffResources && cost > my.getPrimaryResourceAmount()) ||
               (payment.finishOngoingJob && findJob());
    };
    dispatch(WindowEvent::SHOW, {gemPrompt(question, priceOf(missing, payment, findJob()), agreed, matters)});
}

void PaidCommand::askToFinish(const FindJob& findJob, const PreparedEvent& agreed) {
    if (const JobTime* job = findJob())
        dispatch(WindowEvent::SHOW,
                 {gemPrompt(i18n("ui.window.speedupgrade.desc"), job->hardCurrencyToFinish(), agreed,
                            [findJob] { return findJob() != nullptr; })});
}

bool PaidCommand::canPay(int gems) {
    if (gems <= user->gemAmount) return true;
    dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.notenoughcrystals")});
    return false;
}
