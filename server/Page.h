#pragma once

#include <memory>

#include "base/ByteBuffer.h"

// An answer of the web API. The data files, by far the most of it, lie in memory once for all who get them.
struct Page {
    Bytes own;
    std::shared_ptr<const Bytes> shared{};  // follows

    Bytes whole() const {
        Bytes all = own;
        if (shared) all.insert(all.end(), shared->begin(), shared->end());
        return all;
    }
};
