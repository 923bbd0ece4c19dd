#include <bit>
#include <cstring>
#include <memory>

#include "wire/Codec.h"
#include "wire/WireForm.h"

namespace wire {
namespace {

// Writes from the end to the beginning: the length of an inner record stands in front of it, and is known by
// then. So each record is walked once.
class BackwardWriter {
public:
    Bytes written() const { return {at_, end_}; }
    std::size_t count() const { return static_cast<std::size_t>(end_ - at_); }

    void bytes(const void* from, std::size_t size) {
        makeRoom(size);
        at_ -= size;
        if (size) std::memcpy(at_, from, size);
    }
    void varint(std::uint64_t value) {
        makeRoom(10);
        if (value < 0x80) {
            *--at_ = static_cast<std::uint8_t>(value);
            return;
        }
        const int size = (std::bit_width(value) + 6) / 7;
        std::uint8_t* to = at_ -= size;
        for (; value >= 0x80; value >>= 7) *to++ = static_cast<std::uint8_t>(value | 0x80);
        *to = static_cast<std::uint8_t>(value);
    }
    template <class Bits>
    void littleEndian(Bits bits) {
        makeRoom(sizeof bits);
        for (int shift = 8 * (sizeof bits - 1); shift >= 0; shift -= 8)
            *--at_ = static_cast<std::uint8_t>(bits >> shift);
    }

private:
    void makeRoom(std::size_t size) {
        if (static_cast<std::size_t>(at_ - begin_) < size) grow(size);
    }
    void grow(std::size_t size) {
        const std::size_t used = count(), room = 2 * (used + size) + 4096;
        std::unique_ptr<std::uint8_t[]> larger(new std::uint8_t[room]);
        std::memcpy(larger.get() + room - used, at_, used);
        begin_ = larger.get();
        end_ = begin_ + room;
        at_ = end_ - used;
        heap_ = std::move(larger);
    }

    std::uint8_t first_[512];  // enough for nearly all messages
    std::unique_ptr<std::uint8_t[]> heap_;
    std::uint8_t* begin_ = first_;
    std::uint8_t* end_ = first_ + sizeof first_;
    std::uint8_t* at_ = end_;
};

void writeRecord(BackwardWriter& out, MessageView message);

void writeValue(BackwardWriter& out, const FieldInfo& field, const void* value) {
    switch (field.kind) {
        case Kind::int32_:
        case Kind::enumeration_:
            // A negative number is stretched to 64 bits, as every reader expects.
            out.varint(static_cast<std::uint64_t>(std::int64_t{*static_cast<const std::int32_t*>(value)}));
            break;
        case Kind::int64_: out.varint(static_cast<std::uint64_t>(*static_cast<const std::int64_t*>(value))); break;
        case Kind::bool_: out.varint(*static_cast<const bool*>(value)); break;
        case Kind::float_:
            out.littleEndian(std::bit_cast<std::uint32_t>(static_cast<float>(*static_cast<const double*>(value))));
            break;
        case Kind::double_:
            out.littleEndian(std::bit_cast<std::uint64_t>(*static_cast<const double*>(value)));
            break;
        case Kind::string_: {
            const auto& text = *static_cast<const std::string*>(value);
            out.bytes(text.data(), text.size());
            out.varint(text.size());
            break;
        }
        case Kind::bytes_: {
            const auto& bytes = *static_cast<const Bytes*>(value);
            out.bytes(bytes.data(), bytes.size());
            out.varint(bytes.size());
            break;
        }
        case Kind::message_: {
            const std::size_t before = out.count();
            writeRecord(out, {*field.message, value});
            out.varint(out.count() - before);
            break;
        }
    }
    out.varint(tagOf(field));
}

template <class T>
void writeAll(BackwardWriter& out, const FieldInfo& field, const std::vector<T>& list) {
    for (auto value = list.rbegin(); value != list.rend(); ++value) writeValue(out, field, &*value);
}

void writeList(BackwardWriter& out, const FieldInfo& field, const void* list) {
    if (field.kind == Kind::int32_) return writeAll(out, field, *static_cast<const std::vector<std::int32_t>*>(list));
    if (field.kind == Kind::bytes_) return writeAll(out, field, *static_cast<const std::vector<Bytes>*>(list));

    const MessageClass::Elements records = field.message->elements(list);
    for (std::size_t i = records.count; i-- > 0;)
        writeValue(out, field, records.first + i * field.message->size());
}

void writeRecord(BackwardWriter& out, MessageView message) {
    const std::string_view unknown =
        member<UnknownFields>(message.record, message.type.unknownFieldsOffset()).encoded();
    out.bytes(unknown.data(), unknown.size());

    const std::span<const FieldInfo> fields = message.type.fields();
    for (auto field = fields.rbegin(); field != fields.rend(); ++field) {
        const void* value = &member<std::byte>(message.record, field->offset);
        if (field->label == Label::repeated)
            writeList(out, *field, value);
        else if (isPresent(message.record, *field))
            writeValue(out, *field, value);
        else if (field->label == Label::required)
            throw Error(std::string(message.type.name()) + "." + std::string(field->name) + " has no value.");
    }
}

}  // namespace

Bytes encode(MessageView message) {
    BackwardWriter out;
    writeRecord(out, message);
    return out.written();
}

}  // namespace wire
