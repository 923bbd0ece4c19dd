#pragma once

#include <functional>
#include <span>

#include "base/ByteBuffer.h"

// Cuts a stream into envelopes. Reads may end anywhere: an incomplete rest waits for the next one.
class Framing {
public:
    using Take = std::function<void(std::span<const std::uint8_t> envelope)>;
    virtual ~Framing() = default;

    // Throws an Error if the stream makes no sense any more. `take` may call reset(), and then gets nothing
    // more.
    void receive(const Bytes& piece, const Take& take);
    virtual Bytes frame(const Bytes& envelope) const = 0;
    void reset();

protected:
    // The next whole envelope at the start of the bytes, and how many bytes belong to it. No bytes: not yet
    // there.
    struct Cut {
        std::size_t begin = 0, end = 0;
    };
    virtual Cut next(std::span<const std::uint8_t> bytes) const = 0;

private:
    Bytes rest_;
    int resets_ = 0;
};

// The game server says how long each envelope is.
class GameFraming : public Framing {
public:
    static constexpr std::uint32_t longestFrame = 64u << 20;
    Bytes frame(const Bytes& envelope) const override;

protected:
    Cut next(std::span<const std::uint8_t> bytes) const override;
};

// The chat server does not: an envelope ends where the first field of the next one begins.
class ChatFraming : public Framing {
public:
    Bytes frame(const Bytes& envelope) const override { return envelope; }

protected:
    Cut next(std::span<const std::uint8_t> bytes) const override;
};
