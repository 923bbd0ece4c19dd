#pragma once

#include <deque>
#include <optional>

#include "wire/ProgressMessages.h"

// Spells, troops and tower classes that wait to be celebrated, one after the other.
class NewFeatureUnlockedManager {
public:
    void addNewUnlockedFeature(const wire::NewFeatureEventSnapshot& feature) { waiting_.push_back(feature); }
    bool hasUnlockedFeature() const { return !waiting_.empty(); }
    // The one that waits longest; it waits no more.
    std::optional<wire::NewFeatureEventSnapshot> getNextUnlockedFeature() {
        if (waiting_.empty()) return {};
        wire::NewFeatureEventSnapshot next = std::move(waiting_.front());
        waiting_.pop_front();
        return next;
    }

private:
    std::deque<wire::NewFeatureEventSnapshot> waiting_;
};
