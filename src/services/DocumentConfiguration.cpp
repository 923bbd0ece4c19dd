/*
 * Keeps named parameters for one run and limits how often an error is reported. The two addresses
 * are copied from the settings at construction, so later changes here do not reach the settings.
 */
#include "services/DocumentConfiguration.h"

#include <utility>

#include "base/Clock.h"
#include "services/Constants.h"

DocumentConfiguration::DocumentConfiguration() {
    setParameter(WEB_API_END_POINT_URL, theConstants().WEB_API_END_POINT_URL);
    setParameter(LOG_SHIPPING_URL, theConstants().LOG_SHIPPING_URL);
}

std::optional<std::string> DocumentConfiguration::getParameter(std::string_view name) const {
    const auto found = parameters_.find(name);
    return found == parameters_.end() ? std::nullopt : std::optional(found->second);
}

void DocumentConfiguration::setParameter(std::string_view name, std::string value) {
    parameters_.insert_or_assign(std::string(name), std::move(value));
}

void DocumentConfiguration::deleteParameter(std::string_view name) {
    if (const auto found = parameters_.find(name); found != parameters_.end()) parameters_.erase(found);
}

int DocumentConfiguration::amountToReport(const std::string& errorName) {
    constexpr int mostOccurrences = 100;
    constexpr std::int64_t leastPause = 1000;

    Occurrences& error = errors_[errorName];
    // Counted before the checks, so a report also covers the errors held back since the last one.
    // Four errors at 5000, 5300, 5600 and 6100 give 1, 0, 0 and 3.
    ++error.sinceThen;
    ++error.inAll;
    const std::int64_t now = theClock().now();
    const bool isTooSoon = error.lastReport != -1 && now - error.lastReport < leastPause;
    if (error.inAll > mostOccurrences || isTooSoon) return 0;
    error.lastReport = now;
    return std::exchange(error.sinceThen, 0);
}
