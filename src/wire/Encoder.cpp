#include <bit>
#include <cstring>
#include <memory>

#include "wire/Codec.h"
#include "wire/Envelope.h"
#include "wire/WireForm.h"

namespace wire {
namespace {

// Messages are put together from the end to the beginning: the length of an inner record stands in front of
// it, and is known by then. So each record is walked once.
//
// Each function gets the place in front of which it writes, and returns the new one. A place kept in an
// object would have to be read anew after every byte.
using Place = std::uint8_t*;

// Where that happens. It grows with the largest message and is used again for the next.
class Workspace {
public:
    Place end() const { return end_; }
    std::size_t countFrom(Place at) const { return static_cast<std::size_t>(end_ - at); }

    Place withRoom(Place at, std::size_t size) {
        return static_cast<std::size_t>(at - begin_.get()) < size ? grow(at, size) : at;
    }

private:
    Place grow(Place at, std::size_t size) {
        const std::size_t used = countFrom(at), room = 2 * (used + size) + 4096;
        std::unique_ptr<std::uint8_t[]> larger(new std::uint8_t[room]);
        if (used) std::memcpy(larger.get() + room - used, at, used);
        begin_ = std::move(larger);
        end_ = begin_.get() + room;
        return end_ - used;
    }

    std::unique_ptr<std::uint8_t[]> begin_;
    Place end_ = nullptr;
};

constexpr std::size_t longestNumber = 12;  // with its tag

Place writeLongVarint(Place at, std::uint64_t value) {
    if (value >> 63) {  // Negative: always ten bytes. Half of all positions in a city are.
        at -= 10;
        for (int i = 0; i < 9; ++i) at[i] = static_cast<std::uint8_t>(value >> (7 * i) | 0x80);
        at[9] = 1;
        return at;
    }
    at -= (static_cast<unsigned>(std::bit_width(value)) + 6) / 7;
    Place to = at;
    for (; value >= 0x80; value >>= 7) *to++ = static_cast<std::uint8_t>(value | 0x80);
    *to = static_cast<std::uint8_t>(value);
    return at;
}
inline Place writeVarint(Place at, std::uint64_t value) {
    if (value >= 0x80) return writeLongVarint(at, value);
    *--at = static_cast<std::uint8_t>(value);
    return at;
}

template <class Bits>
Place writeLittleEndian(Place at, Bits bits) {
    for (int shift = 8 * (sizeof bits - 1); shift >= 0; shift -= 8)
        *--at = static_cast<std::uint8_t>(bits >> shift);
    return at;
}

// With its length in front.
inline Place writeBytes(Workspace& out, Place at, const void* from, std::size_t size) {
    at = out.withRoom(at, size + longestNumber) - size;
    if (size) std::memcpy(at, from, size);
    return writeVarint(at, size);
}

Place writeRecord(Workspace& out, Place at, const MessageClass& type, const void* record);

inline Place writeInnerRecord(Workspace& out, Place at, const MessageClass& type, const void* record) {
    const std::size_t before = out.countFrom(at);
    at = out.withRoom(writeRecord(out, at, type, record), longestNumber);
    return writeVarint(at, out.countFrom(at) - before);
}

inline std::uint64_t stretched(std::int32_t number) {
    // A negative one becomes one of 64 bits, as every reader expects.
    return static_cast<std::uint64_t>(std::int64_t{number});
}

// There is room for it.
Place writeNumber(Place at, Kind kind, const void* value) {
    switch (kind) {
        case Kind::int64_:
            return writeVarint(at, static_cast<std::uint64_t>(*static_cast<const std::int64_t*>(value)));
        case Kind::bool_:
            return writeVarint(at, *static_cast<const bool*>(value));
        case Kind::float_:
            return writeLittleEndian(
                at, std::bit_cast<std::uint32_t>(static_cast<float>(*static_cast<const double*>(value))));
        case Kind::double_:
            return writeLittleEndian(at, std::bit_cast<std::uint64_t>(*static_cast<const double*>(value)));
        default:
            return writeVarint(at, stretched(*static_cast<const std::int32_t*>(value)));
    }
}

Place writeCounted(Workspace& out, Place at, const FieldInfo& field, const void* value) {
    if (field.kind == Kind::message_) return writeInnerRecord(out, at, *field.message, value);
    if (field.kind == Kind::string_) {
        const auto& text = *static_cast<const std::string*>(value);
        return writeBytes(out, at, text.data(), text.size());
    }
    const auto& bytes = *static_cast<const Bytes*>(value);
    return writeBytes(out, at, bytes.data(), bytes.size());
}

Place writeList(Workspace& out, Place at, const FieldInfo& field, const void* list) {
    if (field.kind == Kind::int32_) {
        const auto& numbers = *static_cast<const std::vector<std::int32_t>*>(list);
        at = out.withRoom(at, numbers.size() * longestNumber);
        for (auto number = numbers.rbegin(); number != numbers.rend(); ++number)
            at = writeVarint(writeVarint(at, stretched(*number)), field.tag);
        return at;
    }
    if (field.kind == Kind::bytes_) {
        const auto& texts = *static_cast<const std::vector<Bytes>*>(list);
        for (auto bytes = texts.rbegin(); bytes != texts.rend(); ++bytes)
            at = writeVarint(writeBytes(out, at, bytes->data(), bytes->size()), field.tag);
        return at;
    }
    const MessageClass::Elements records = field.message->elements(list);
    for (std::size_t i = records.count; i-- > 0;) {
        at = writeInnerRecord(out, at, *field.message, records.first + i * field.message->size());
        at = writeVarint(at, field.tag);
    }
    return at;
}

Place writeRecord(Workspace& out, Place at, const MessageClass& type, const void* record) {
    const std::string_view unknown = member<UnknownFields>(record, type.unknownFieldsOffset()).encoded();
    if (!unknown.empty()) {
        at = out.withRoom(at, unknown.size()) - unknown.size();
        std::memcpy(at, unknown.data(), unknown.size());
    }

    // Most fields are numbers, so room is made for all of them at once.
    const std::span<const FieldInfo> fields = type.fields();
    const std::size_t numbers = fields.size() * longestNumber;
    at = out.withRoom(at, numbers);
    for (auto field = fields.rbegin(); field != fields.rend(); ++field) {
        const void* value = &member<std::byte>(record, field->offset);
        if (field->label == Label::repeated) {
            at = out.withRoom(writeList(out, at, *field, value), numbers);
        } else if (!isPresent(record, *field)) {
            if (field->label == Label::required)
                throw Error(std::string(type.name()) + "." + std::string(field->name) + " has no value.");
        } else if (wireTypeOf(field->kind) == WireType::counted) {
            at = writeVarint(writeCounted(out, at, *field, value), field->tag);
            at = out.withRoom(at, numbers);
        } else {
            at = writeVarint(writeNumber(at, field->kind, value), field->tag);
        }
    }
    return at;
}

}  // namespace

Bytes encode(MessageView message) {
    thread_local Workspace workspace;
    const Place begin = writeRecord(workspace, workspace.end(), message.type, message.record);
    return {begin, workspace.end()};
}

Bytes inEnvelope(MessageView message) {
    GenericMessage envelope;
    envelope.type = message.type.number();
    envelope.data = encode(message);
    return encode(envelope);
}

}  // namespace wire
