#pragma once

#include <cstdint>

#include "base/ByteBuffer.h"

// The plain variable-length numbers of game frames and of recorded time steps: 32 bits, seven to a byte,
// lowest first. A negative one takes five bytes, unlike in a record.

inline int computeVarintSize(std::int32_t value) {
    int size = 1;
    for (auto rest = static_cast<std::uint32_t>(value); rest > 0x7F; rest >>= 7) ++size;
    return size;
}

inline void generateVarint(ByteBuffer& buffer, std::int32_t value) {
    auto rest = static_cast<std::uint32_t>(value);
    for (; rest > 0x7F; rest >>= 7) buffer.writeByte(static_cast<std::uint8_t>(rest | 0x80));
    buffer.writeByte(static_cast<std::uint8_t>(rest));
}

inline std::int32_t parseVarint(ByteBuffer& buffer) {
    std::uint64_t result = 0;
    for (int shift = 0; shift < 70; shift += 7) {
        const std::uint64_t byte = buffer.readByte();
        result |= (byte & 0x7F) << shift;
        if (byte < 0x80) return static_cast<std::int32_t>(result);
    }
    throw Error("Invalid varint byte array");
}
