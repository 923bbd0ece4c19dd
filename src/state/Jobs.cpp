#include "state/Jobs.h"

#include "base/Clock.h"
#include "data/StoreUtil.h"

JobTime::JobTime(double remainingNow, double whole) : JobTime(remainingNow, whole, theClock().wallTime()) {}

double JobTime::remaining() const {
    return durationRemaining - (theClock().wallTime() - jobCreationTime);
}

int JobTime::hardCurrencyToFinish() const {
    return StoreUtil::timeToHardCurrency(remaining() / 1000);
}
