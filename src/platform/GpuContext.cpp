#include "platform/GpuContext.h"

#include "platform/Loop.h"

namespace platform {

GpuContext& theGpu() {
    static GpuContext& gpu = *new GpuContext;
    return gpu;
}

void GpuContext::release() {
    if (released_) return;
    released_ = true;
    theLoop().post([this] {
        released_ = false;
        profile_ = "baselineExtended";
        maxTextureSize_ = 4096;
        complete.dispatch();
    });
}

}  // namespace platform
