#pragma once

#include <memory>
#include <string>

#include "base/ByteBuffer.h"

// A question to the web API, and what else is known of whoever asks.
struct WebQuestion {
    Bytes body;
    std::string country{};    // the region of the client's language as two capital letters, or nothing
    std::string host{};       // what they call this machine
    bool isFromHere = false;  // they are on it themselves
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
