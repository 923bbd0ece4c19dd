#pragma once

#include <functional>
#include <string>

#include "base/Signal.h"
#include "platform/Loop.h"

namespace platform {

// The holder of the one GPU context, which lives as long as the process. Whoever draws starts at `complete`
// and starts anew whenever it comes again: releasing the context is how the game restarts. It also comes when
// the device itself has lost the context, as when its driver was reset or the computer has slept.
class GpuContext {
public:
    GpuContext();

    // Asks for the first context; `complete` follows in the next turn.
    void init();
    // Asks for a new one. Until it has come, asking again changes nothing.
    void release();

    const std::string& profile() const { return profile_; }
    bool isBaselineExtendedProfile() const { return profile_ == "baselineExtended"; }
    int maxTextureSize() const { return maxTextureSize_; }

    Signal<> complete;

    // What the driver says. Tests say something else.
    std::function<int()> largestTexture;
    std::function<bool()> hasLostContext;

private:
    void lookAfterContext();
    void created();

    std::string profile_;
    int maxTextureSize_ = 2048;
    bool released_ = false;
    bool isLost_ = false;
    Timer lifeSign_{1000};
};

GpuContext& theGpu();

}  // namespace platform
