#include "state/UserInfo.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/Numbers.h"

// What a new player has: both parts stand there, empty, so that they are stored from the first time on.
Settings::Settings() {
    clientMiscData.tutorialMisc = wire::ClientMiscDataTutorial{};
    clientMiscData.rateBoxMisc = wire::ClientMiscDataRateBox{};
}

void RemainingDurationHolder::setRemainingDuration(double milliseconds) {
    remainingDuration_ = milliseconds;
    lastUpdated_ = theClock().now();
}
void RemainingDurationHolder::update() {
    const std::int64_t now = theClock().now();
    remainingDuration_ = std::max(0.0, remainingDuration_ - static_cast<double>(now - lastUpdated_));
    lastUpdated_ = now;
}

double UserInfo::gold() const {
    const auto found = resourceAmounts.find(0);
    return found == resourceAmounts.end() ? 0 : found->second;
}
int UserInfo::getPrimaryResourceAmount() const {
    return toInt32(gold());
}
double UserInfo::serverTime() const {
    return currentTimeInMillisWhenUserStatus + theClock().wallTime() - userStatusCameAt;
}
