#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// A corner as the GPU reads it: canvas units from the camera's top left, y down.
struct QuadVertex {
    float x, y, u, v;
    std::uint8_t red, green, blue, alpha;
};
static_assert(sizeof(QuadVertex) == 20);

// The corners of all pictures of a scene, in one piece. Each picture writes its own four when it changes:
// bottom left, top left, bottom right, top right. The renderer takes those of the pictures that are seen.
class QuadBuffer {
public:
    static constexpr int MAX_VERTEX_COUNT = 49152;
    static constexpr int VERTEX_PER_QUAD = 4;
    static constexpr int none = -1;

    // The first corner's index; the place freed last comes first. None if all are taken, which is said once.
    int take();
    void giveBack(int slot) { free_.push_back(slot); }

    QuadVertex* at(int slot) { return &vertices_[static_cast<std::size_t>(slot)]; }

private:
    std::vector<QuadVertex> vertices_ = std::vector<QuadVertex>(MAX_VERTEX_COUNT);
    std::vector<int> free_;
    int lastVertexIndex_ = 0;  // the first one never handed out
    bool saidFull_ = false;
};
