#include "data/PerLevel.h"

#include <algorithm>
#include <string>

#include "base/Log.h"

double PerLevel::operator[](int level) const {
    if (values_.empty()) {
        if (!isMissed_) log(LoggerContexts::GAME, std::string(name_) + " has no values");
        isMissed_ = true;
        return 0;
    }
    return values_[static_cast<std::size_t>(std::clamp(level, 0, highestLevel()))];
}

std::optional<double> PerLevel::exactly(int level) const {
    if (level < 0 || level > highestLevel()) return {};
    return values_[static_cast<std::size_t>(level)];
}
