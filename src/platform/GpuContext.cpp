#include "platform/GpuContext.h"

#include <algorithm>

#include "platform/Gl.h"
#include "platform/NativeStage.h"

namespace platform {

namespace {

// Best first, each with the largest texture that it asks for.
struct Profile {
    const char* name;
    int largestTexture;
};
constexpr Profile profiles[] = {{"baselineExtended", 4096}, {"baseline", 2048}, {"baselineConstrained", 0}};

int askLargestTexture() {
    GLint largest = 0;
    if (theStage().isOpen()) glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    return largest;
}

}  // namespace

GpuContext& theGpu() {
    static GpuContext& gpu = *new GpuContext;
    return gpu;
}

GpuContext::GpuContext()
    : largestTexture(askLargestTexture), hasLostContext([] { return theStage().hasLostContext(); }) {
    lifeSign_.tick.add([this] { lookAfterContext(); });
}

void GpuContext::init() {
    lifeSign_.reset();  // the clock may be another one by now
    lifeSign_.start();
    release();
}

void GpuContext::release() {
    if (released_) return;
    released_ = true;
    theLoop().post([this] {
        released_ = false;
        created();
    });
}

// Nothing may be drawn between the new context and the end of those who drew in the old one: their names for
// textures would mean others.
void GpuContext::lookAfterContext() {
    isLost_ = isLost_ || hasLostContext();  // the driver tells only once
    if (!isLost_ || !theStage().renewContext()) return;
    isLost_ = false;
    created();
}

void GpuContext::created() {
    const int largest = largestTexture();
    const Profile& profile =
        *std::ranges::find_if(profiles, [&](const Profile& p) { return largest >= p.largestTexture; });
    profile_ = profile.name;
    maxTextureSize_ = std::max(maxTextureSize_, profile.largestTexture);
    complete.dispatch();
}

}  // namespace platform
