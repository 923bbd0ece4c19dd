#include "game/phone/RateBoxManager.h"

#include "game/phone/RateUsWindow.h"
#include "game/session/UserIdentificationManager.h"
#include "game/session/UserSettings.h"
#include "net/WebApi.h"
#include "services/ApplicationUtil.h"
#include "state/StateEvents.h"
#include "wire/DeviceMessages.h"

namespace {
constexpr int STATUS_DONT_ASK_AGAIN = -1, STATUS_ASK_ME_LATER = 0, STATUS_RATED = 1;
constexpr int ratingSteps[] = {1, 2, 3, 4, 5, 6, 7, 8};  // days from one question to the next
constexpr int secondsOfDay = 86'400;
}  // namespace

void RateBoxManager::start() {
    if (!ApplicationUtil::hasRatingPage()) return;
    connections_ += soon_.tick.add([this] { check(); });
    connections_ += bus->listen(ModelUpdateEvent::STATUS_UPDATED, [this] {
        soon_.reset();
        soon_.start();
    });
}

wire::ClientMiscDataRateBox& RateBoxManager::schedule() {
    return user->userSettings.clientMiscData.rateBoxMisc.edit();
}
void RateBoxManager::upload() {
    bus->dispatch(WebUserSettingsEvent::USER_SETTINGS_UPDATED);
}

void RateBoxManager::check() {
    wire::ClientMiscDataRateBox& box = schedule();
    const int step = *box.stepIndex, now = user->webServerTimestamp;
    if (*box.status != STATUS_ASK_ME_LATER || step < 0 || step >= static_cast<int>(std::size(ratingSteps)))
        return;
    if (*box.lastRateTimestamp == 0) {
        box.lastRateTimestamp = now;
        return upload();
    }
    const std::int64_t waited = std::int64_t{now} - *box.lastRateTimestamp;
    if (waited / secondsOfDay < ratingSteps[step]) return;
    box.stepIndex = step + 1;
    box.lastRateTimestamp = now;
    upload();
    showWindow<RateUsWindowParams>(*bus);
}

void RateBoxManager::didRate() {
    sendLike();
    schedule().status = STATUS_RATED;
    upload();
    ApplicationUtil::openRatingPage();
}

void RateBoxManager::willNeverRate() {
    schedule().status = STATUS_DONT_ASK_AGAIN;
    upload();
}

void RateBoxManager::sendLike() {
    wire::LikeUsMessage message;
    if (!account->sign(message)) return;
    web->post<wire::LikeUsResponseMessage>(message,
                                           [&web = *web](const auto* answer) { web.isRefused(answer); });
}
