#pragma once

#include <array>
#include <memory>
#include <vector>

#include "base/Geometry.h"
#include "moraki/BaseRender.h"
#include "moraki/render/FarAtlases.h"

class GpuImage;

// Draws the scene. Pictures are drawn exactly in the order of the layers; neighbours with the same state word
// go together. Without an open window it draws nothing.
class GpuVelumRender : public BaseRender {
public:
    void config() override;
    void update() override;
    void draw() override;
    void destroy() override;

private:
    // One for each way of drawing, tinted or not, premultiplied or not.
    struct Program {
        unsigned id = 0;
        int scale = -1, pulse = -1;
        bool darkens = false;
    };
    using Quad = std::array<QuadVertex, QuadBuffer::VERTEX_PER_QUAD>;
    struct Call {
        std::uint32_t state, program;
        bool premultiplied;
        unsigned texture;
        std::size_t first, count;  // of seen_
    };
    void use(const Program& program, Point scale) const;
    std::size_t quadsPerCall(const GpuImage& image) const;

    std::array<Program, 16> programs_;
    unsigned attributes_ = 0, vertices_ = 0, indices_ = 0;
    bool isSoftware_ = false;

    FarAtlases farAtlases_;
    // What the last pass shows, in the order of drawing. Its sprites may have gone since.
    std::vector<Quad> seen_;
    std::vector<Call> calls_;
};
