#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/ByteBuffer.h"

// Which texels of an atlas can be touched: a bit for each, row after row without a gap, the first one the
// lowest of the first byte.
struct HitData {
    Bytes source;  // empty: all of each picture can be touched
    std::uint32_t width = 0, height = 0;

    bool hitTest(double x, double y) const {
        const double texel = y * width + x;
        if (!(texel > -1 && texel < 8.0 * static_cast<double>(source.size()))) return false;
        const auto bit = static_cast<std::size_t>(texel);
        return source[bit / 8] >> bit % 8 & 1;
    }
};

// An atlas as the scene's renderer sees it.
struct MorakiAtlas {
    int id = 0;                      // from 0 up in the order of registering, below 256
    unsigned texture = 0;            // the GPU's name of the picture
    bool premultipliedAlpha = true;  // as in all of our own pictures
    bool compressed = false;
    bool loaded = false;
    HitData hit = {};
};

// One picture of an atlas. Whoever makes references keeps them at their place until the process ends, also
// when their atlas is disposed: sprites and animations hold plain pointers.
class AtlasReference {
public:
    std::string name;  // the asset id
    double uMin = 0, uMax = 0, vMin = 0, vMax = 0;
    int x = 0, y = 0, atlasWidth = 0, atlasHeight = 0;        // the trimmed region, in atlas units
    double frameX = 0, frameY = 0, frameXR = 0, frameYR = 0;  // what was trimmed: left, top, right, bottom
    double width = 0, height = 0;                             // of the untrimmed picture
    const MorakiAtlas* atlas = nullptr;

    // The picture seen in a mirror: left and right change places. Always the same object.
    const AtlasReference* yReflect() const {
        if (!mirrored_) {
            auto other = std::make_shared<AtlasReference>(*this);
            std::swap(other->uMin, other->uMax);
            other->frameX = -frameXR;
            other->frameXR = -frameX;
            mirrored_ = other;
        }
        return mirrored_.get();
    }

private:
    mutable std::shared_ptr<const AtlasReference> mirrored_;
};
