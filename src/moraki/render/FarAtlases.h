#pragma once

#include <array>
#include <vector>

#include "base/AtlasReference.h"

// The atlases at a half and at a quarter of their size, for pictures that are seen from afar. Drawn from the
// whole atlas these would lose texels, which flicker as the camera moves, and a software renderer would take
// a third longer.
class FarAtlases {
public:
    void beginFrame() { mayMake_ = true; }
    // What to draw a picture of the atlas from: the smallest size that has a texel for each px. A missing
    // size is made little by little, so that no frame has to wait for it. Until then a larger one serves.
    unsigned textureFor(const MorakiAtlas& atlas, double texelsPerPx);
    // Not later than the window closes.
    void release();

private:
    struct Size {
        unsigned texture = 0;
        int width = 0, height = 0;
        int rowsMade = 0;
    };
    using Sizes = std::array<Size, 3>;  // whole, a half, a quarter
    Sizes& sizesOf(const MorakiAtlas& atlas);
    void makeSomeRows(const Size& larger, Size& smaller);

    std::vector<Sizes> atlases_;  // by their ids
    unsigned program_ = 0;
    bool mayMake_ = false;
    bool canMake_ = true;  // some drivers cannot
};
