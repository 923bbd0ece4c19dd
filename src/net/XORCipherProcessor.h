#pragma once

#include <string_view>

#include "net/Processor.h"

// Scrambles a stream with keys that change with every scrambled byte, so both ends must have seen all of it.
// It keeps out curious eyes and nobody else. Its place is next to the socket: before the frame codec in the
// list.
class XORCipherProcessor : public Processor {
public:
    // Neither key may be empty.
    XORCipherProcessor(std::string_view encodingKey, std::string_view decodingKey)
        : encoding_(encodingKey), decoding_(decodingKey) {}

    Bytes handleDownstream(Bytes data) override;
    std::optional<Bytes> handleUpstream(Bytes data) override;
    void reset() override;

private:
    class Key {
    public:
        explicit Key(std::string_view text);
        std::uint8_t current() const { return now_[index_]; }
        void advance(std::uint8_t scrambled);
        void reset();

    private:
        Bytes atStart_, now_;
        std::size_t index_ = 0;
    };

    Key encoding_, decoding_;
};
