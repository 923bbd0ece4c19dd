#pragma once

#include <cstddef>
#include <cstdint>

#include "wire/MessageClass.h"

// What encoder, decoder and log text know together.
namespace wire {

enum class WireType : std::uint8_t { varint = 0, bits64 = 1, counted = 2, bits32 = 5 };

constexpr WireType wireTypeOf(Kind kind) {
    switch (kind) {
        case Kind::float_: return WireType::bits32;
        case Kind::double_: return WireType::bits64;
        case Kind::string_:
        case Kind::bytes_:
        case Kind::message_: return WireType::counted;
        default: return WireType::varint;
    }
}

constexpr std::uint32_t tagOf(const FieldInfo& field) {
    return field.number * 8u + static_cast<std::uint32_t>(wireTypeOf(field.kind));
}

// A member of a record, by the offset in its table.
template <class T>
const T& member(const void* record, std::size_t offset) {
    return *reinterpret_cast<const T*>(static_cast<const std::byte*>(record) + offset);
}
template <class T>
T& member(void* record, std::size_t offset) {
    return *reinterpret_cast<T*>(static_cast<std::byte*>(record) + offset);
}

inline bool isPresent(const void* record, const FieldInfo& field) {
    return field.presenceOffset == 0 || member<bool>(record, field.presenceOffset);
}

}  // namespace wire
