#pragma once

#include <cstddef>
#include <cstdint>

#include "wire/MessageClass.h"

// How to reach into a record of which only the class is known, as encoder, decoder and log text do.
namespace wire {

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
