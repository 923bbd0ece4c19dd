#pragma once

#include <memory>
#include <string>

#include "base/ByteBuffer.h"

// A question to the web API, and where it says that it comes from: the region of the client's language as two
// capital letters, or nothing.
struct WebQuestion {
    Bytes body;
    std::string country{};
};

// Its answer. The data files, by far the most of it, lie in memory once for all who get them.
struct Page {
    Bytes own;
    std::shared_ptr<const Bytes> shared{};  // follows

    Bytes whole() const {
        Bytes all = own;
        if (shared) all.insert(all.end(), shared->begin(), shared->end());
        return all;
    }
};
