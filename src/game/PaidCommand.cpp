#include "game/PaidCommand.h"

#include <algorithm>

#include "base/DateTimeUtil.h"
#include "base/NumberUtil.h"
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

void PaidCommand::askToPay(int cost, const Payment& payment, const Busy& busy, const PreparedEvent& agreed) {
    const auto offer = [payment, missing = missingGold(cost), busy]() -> std::optional<GemOffer> {
        const JobTime* job = busy.job();
        // Works that begin or end make it another question. What begins may take a new building's place.
        if ((job != nullptr) != payment.finishOngoingJob) return std::nullopt;
        const std::string gold = NumberUtil::format(missing);
        const std::string occupied =
            job ? i18n2("ui.window.finishongoing.busy", busy.who,
                        DateTimeUtil::getCompactUserFriendlyTime(std::max(1000.0, job->remaining())))
                : "";
        return GemOffer{!payment.topOffResources ? i18n1("ui.window.finishongoing.desc", occupied)
                        : !job                   ? i18n1("ui.window.buymissingore.desc", gold)
                               : i18n2("ui.window.buymissingore.finishongoingdesc", gold, occupied),
                        priceOf(missing, payment, job)};
    };
    askForGems(offer, agreed);
}

void PaidCommand::askToFinish(const FindJob& find, const PreparedEvent& agreed) {
    if (!find()) return;
    const auto offer = [find]() -> std::optional<GemOffer> {
        const JobTime* job = find();
        if (!job) return std::nullopt;
        return GemOffer{i18n("ui.window.speedupgrade.desc"), job->hardCurrencyToFinish()};
    };
    askForGems(offer, agreed);
}

bool PaidCommand::canPay(int gems) {
    if (gems <= user->gemAmount) return true;
    dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.notenoughcrystals")});
    return false;
}

void PaidCommand::askForGems(const std::function<std::optional<GemOffer>()>& offer,
                             const PreparedEvent& agreed) {
    const auto forThisPlayer = [offer, &my = *user] {
        auto now = offer();
        if (now) now->isAffordable = now->gems <= my.gemAmount;
        return now;
    };
    dispatch(WindowEvent::SHOW, {gemPrompt(forThisPlayer, agreed)});
}
