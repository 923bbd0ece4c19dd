#pragma once

#include "velum/Painter.h"

namespace velum {

// Shows what a Painter has collected, on the one GPU context. It sets all the state that it needs, and leaves
// the back buffer bound, blending on and no vertex attribute enabled.
class GpuPainter {
public:
    GpuPainter();
    GpuPainter(const GpuPainter&) = delete;
    GpuPainter& operator=(const GpuPainter&) = delete;
    ~GpuPainter();

    void clear(std::uint32_t color) const;
    // `isNew` is false if the painter still holds what it held the last time.
    void show(const Painter& painter, const Size& screenPx, bool isNew);

private:
    struct Program {
        unsigned id = 0;
        int screen = -1, matrix = -1, offset = -1;
    };
    enum Kind { plain, tinted, filtered, shrunk, shrunkAndFiltered, kinds };

    Program programs_[kinds];
    unsigned vertices_ = 0, indices_ = 0, attributes_ = 0, white_ = 0;
    bool isSoftware_;
};

}  // namespace velum
