#pragma once

#include <string>

#include "base/Signal.h"

namespace platform {

// The holder of the one GPU context, which lives as long as the process. Whoever draws starts at `complete`
// and starts anew whenever it comes again: releasing the context is how the game restarts.
class GpuContext {
public:
    // Asks for the first context; `complete` follows in the next turn.
    void init() { release(); }
    // Asks for a new one. Until it has come, asking again changes nothing.
    void release();

    const std::string& profile() const { return profile_; }
    bool isBaselineExtendedProfile() const { return profile_ == "baselineExtended"; }
    int maxTextureSize() const { return maxTextureSize_; }

    Signal<> complete;

private:
    std::string profile_;
    int maxTextureSize_ = 2048;
    bool released_ = false;
};

GpuContext& theGpu();

}  // namespace platform
