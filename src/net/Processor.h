#pragma once

#include <optional>

#include "base/ByteBuffer.h"

// A stage between a connection and its socket. What comes in passes the stages from the first to the last,
// what goes out from the last to the first.
class Processor {
public:
    virtual ~Processor() = default;

    virtual Bytes handleDownstream(Bytes data) = 0;
    // Nothing if there is nothing for the next stage yet.
    virtual std::optional<Bytes> handleUpstream(Bytes data) = 0;
    // Another connection begins: forgets what the last one left.
    virtual void reset() = 0;
};
