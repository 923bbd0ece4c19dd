#include "game/PaidCommand.h"

#include <algorithm>

#include "base/DateTimeUtil.h"
#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "data/StoreUtil.h"
#include "state/InterfaceEvents.h"
#include "ui/windows/PromptWindow.h"

int PaidCommand::missingGold(int cost) const {
    return std::max(0, cost - user->getPrimaryResourceAmount());
}

int PaidCommand::priceOf(int cost, const Payment& payment, const Busy& busy) const {
    const int gold = payment.topOffResources ? StoreUtil::resourceToHardCurrency(missingGold(cost)) : 0;
    return gold + (payment.finishOngoingJob && busy.job ? busy.job->hardCurrencyToFinish() : 0);
}

void PaidCommand::askToPay(int cost, const Payment& payment, const Busy& busy, const PreparedEvent& agreed) {
    const std::string missing = NumberUtil::format(missingGold(cost));
    const std::string occupied =
        busy.job ? i18n2("ui.window.finishongoing.busy", busy.who,
                         DateTimeUtil::getCompactUserFriendlyTime(std::max(1000.0, busy.job->remaining())))
                 : "";
    const std::string question = !payment.topOffResources ? i18n1("ui.window.finishongoing.desc", occupied)
                                 : !busy.job
                                     ? i18n1("ui.window.buymissingore.desc", missing)
                                     : i18n2("ui.window.buymissingore.finishongoingdesc", missing, occupied);
    askForGems(question, priceOf(cost, payment, busy), agreed,
               busy.job ? busy.news : std::vector<EventType<>>{});
}

bool PaidCommand::canPay(int gems) {
    if (gems <= user->gemAmount) return true;
    dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.notenoughcrystals")});
    return false;
}

void PaidCommand::askForGems(const std::string& question, int gems, const PreparedEvent& agreed,
                             std::vector<EventType<>> news) {
    dispatch(WindowEvent::SHOW, {gemPrompt(question, gems, agreed, std::move(news))});
}
