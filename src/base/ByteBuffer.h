#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "base/Error.h"

using Bytes = std::vector<std::uint8_t>;

// Thrown when more is read than there is. The rest may still be on its way.
class EndOfData : public Error {
public:
    EndOfData() : Error("End of data") {}
};

// Bytes that are read and written at a position, which moves along.
class ByteBuffer {
public:
    ByteBuffer() = default;
    explicit ByteBuffer(Bytes bytes) : bytes_(std::move(bytes)) {}

    std::size_t position = 0;

    const Bytes& bytes() const { return bytes_; }
    Bytes takeBytes() { return std::exchange(bytes_, {}); }
    std::size_t available() const { return bytes_.size() - std::min(position, bytes_.size()); }

    std::uint8_t readByte() { return read(1)[0]; }
    // Valid until the next write.
    std::span<const std::uint8_t> read(std::size_t count) {
        if (available() < count) throw EndOfData();
        position += count;
        return {bytes_.data() + position - count, count};
    }

    void writeByte(std::uint8_t byte) { write({&byte, 1}); }
    // Over what stands there, and beyond the end.
    void write(std::span<const std::uint8_t> bytes) {
        if (bytes_.size() < position + bytes.size()) bytes_.resize(position + bytes.size());
        std::copy(bytes.begin(), bytes.end(), bytes_.begin() + static_cast<std::ptrdiff_t>(position));
        position += bytes.size();
    }

private:
    Bytes bytes_;
};
