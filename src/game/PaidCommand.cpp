#include "game/PaidCommand.h"

#include <algorithm>
#include <optional>

#include "base/DateTimeUtil.h"
#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "data/StoreUtil.h"
#include "state/InterfaceEvents.h"

int PaidCommand::missingGold(int cost) const {
    return std::max(0, cost - user->getPrimaryResourceAmount());
}

int PaidCommand::priceOf(int missingGold, const Payment& payment, const JobTime* job) {
    const int gold = payment.topOffResources ? StoreUtil::resourceToHardCurrency(missingGold) : 0;
    return gold + (payment.finishOngoingJob && job ? job->hardCurrencyToFinish() : 0);
}

void PaidCommand::askToPay(int cost, const Payment& payment, const Busy& busy, const PreparedEvent& agreed) {
    // The question outlives this command, and may outlive the job.
    const auto offer = [payment, missing = missingGold(cost), who = busy.who,
                        job = busy.job ? std::optional(*busy.job) : std::nullopt] {
        const std::string gold = NumberUtil::format(missing);
        const std::string occupied =
            job ? i18n2("ui.window.finishongoing.busy", who,
                        DateTimeUtil::getCompactUserFriendlyTime(std::max(1000.0, job->remaining())))
                : "";
        return GemOffer{!payment.topOffResources ? i18n1("ui.window.finishongoing.desc", occupied)
                        : !job                   ? i18n1("ui.window.buymissingore.desc", gold)
                               : i18n2("ui.window.buymissingore.finishongoingdesc", gold, occupied),
                        priceOf(missing, payment, job ? &*job : nullptr)};
    };
    askForGems(offer, agreed, busy.job ? busy.news : std::vector<EventType<>>{});
}

void PaidCommand::askToFinish(const JobTime& job, const PreparedEvent& agreed,
                              std::vector<EventType<>> news) {
    askForGems(
        [job] {
            return GemOffer{i18n("ui.window.speedupgrade.desc"), job.hardCurrencyToFinish()};
        },
        agreed, std::move(news));
}

bool PaidCommand::canPay(int gems) {
    if (gems <= user->gemAmount) return true;
    dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.notenoughcrystals")});
    return false;
}

void PaidCommand::askForGems(const std::function<GemOffer()>& offer, const PreparedEvent& agreed,
                             std::vector<EventType<>> news) {
    const auto forThisPlayer = [offer, &my = *user] {
        GemOffer now = offer();
        now.isAffordable = now.gems <= my.gemAmount;
        return now;
    };
    dispatch(WindowEvent::SHOW, {gemPrompt(forThisPlayer, agreed, std::move(news))});
}
