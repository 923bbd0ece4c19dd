#pragma once

#include <concepts>
#include <cstdint>
#include <span>

#include "base/ByteBuffer.h"
#include "wire/MessageClass.h"

namespace wire {

template <class T>
concept Record = requires {
    { T::messageClass } -> std::same_as<const MessageClass&>;
};

// A record that travels by itself, under a number of its own.
template <class T>
concept Message = Record<T> && requires {
    T::messageType;
};

// Any record, for as long as a call lasts. Records turn into one by themselves.
struct MessageView {
    const MessageClass& type;
    const void* record;

    MessageView(const MessageClass& messageClass, const void* message)
        : type(messageClass), record(message) {}
    template <Record T>
    MessageView(const T& message) : type(T::messageClass), record(&message) {}
};

// In Protocol Buffers' wire form. Throws an Error if a required field has no value.
[[nodiscard]] Bytes encode(MessageView message);
// The same with its number around it, as messages travel on every channel.
[[nodiscard]] Bytes inEnvelope(MessageView message);

// Throws an Error if the bytes are no record of this class. Into a record that holds something already: what
// comes replaces it, lists grow, the rest stays.
void decode(std::span<const std::uint8_t> bytes, const MessageClass& type, void* record);
template <Record T>
void decode(std::span<const std::uint8_t> bytes, T& record) {
    decode(bytes, T::messageClass, &record);
}
template <Record T>
[[nodiscard]] T decode(std::span<const std::uint8_t> bytes) {
    T record;
    decode(bytes, record);
    return record;
}

// One line for the log, without the player's secrets. Texts are cut after `longestText` bytes.
std::string toText(MessageView message, std::size_t longestText = std::string::npos);

}  // namespace wire
