/*
 * Hands out four-corner places in one fixed array, given-back ones first; 49152 divides by 4, so
 * the test for the end is met exactly.
 */
#include "moraki/QuadBuffer.h"

#include "base/Log.h"

int QuadBuffer::take() {
    if (!free_.empty()) {
        const int slot = free_.back();
        free_.pop_back();
        return slot;
    }
    if (lastVertexIndex_ == MAX_VERTEX_COUNT) {
        if (!saidFull_) trace("No room for more sprites: some are not drawn.");
        saidFull_ = true;
        return none;
    }
    const int slot = lastVertexIndex_;
    lastVertexIndex_ += VERTEX_PER_QUAD;
    return slot;
}
