/*
 * Looks up a value by level, either held to the ends of the list or strictly within it.
 */
#include "data/PerLevel.h"

#include <algorithm>
#include <atomic>
#include <string>

#include "base/Log.h"

double PerLevel::operator[](int level) const {
    if (values_.empty()) {
        // Several battles may read the same list at once.
        if (!std::atomic_ref(isMissed_).exchange(true))
            log(LoggerContexts::GAME, std::string(name_) + " has no values");
        return 0;
    }
    // With three values, level 7 reads index 2 and level -1 reads index 0.
    return values_[static_cast<std::size_t>(std::clamp(level, 0, highestLevel()))];
}

std::optional<double> PerLevel::exactly(int level) const {
    if (level < 0 || level > highestLevel()) return {};
    return values_[static_cast<std::size_t>(level)];
}
