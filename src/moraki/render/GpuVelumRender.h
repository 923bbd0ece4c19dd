#pragma once

#include <array>
#include <memory>
#include <vector>

#include "base/Geometry.h"
#include "moraki/BaseRender.h"
#include "moraki/render/FarAtlases.h"

class GpuImage;

namespace velum {
class Velum;
}

// Draws the scene and has velum draw the interface over it, as long as the two share the frame. Pictures are
// drawn exactly in the order of the layers; neighbours with the same state word go together.
//
// Without an open window it draws nothing, but velum advances all the same.
class GpuVelumRender : public BaseRender {
public:
    explicit GpuVelumRender(velum::Velum& velum);

    void config() override;
    void update() override;
    void destroy() override;

private:
    // One for each way of drawing, tinted or not, premultiplied or not.
    struct Program {
        unsigned id = 0;
        int scale = -1, pulse = -1;
        bool brightens = false;
    };
    using Quad = std::array<QuadVertex, QuadBuffer::VERTEX_PER_QUAD>;
    struct Call {
        const GpuImage* image;  // one of them: all have the same state
        unsigned texture;
        std::size_t first, count;  // of seen_
    };
    void collect();
    void draw();
    void use(const Program& program, Point scale) const;
    std::size_t quadsPerCall(const GpuImage& image) const;

    velum::Velum& velum_;
    std::array<Program, 16> programs_;
    unsigned attributes_ = 0, vertices_ = 0, indices_ = 0;
    bool isSoftware_ = false;

    FarAtlases farAtlases_;
    // What is seen in this frame, in the order of drawing.
    std::vector<Quad> seen_;
    std::vector<Call> calls_;
};
