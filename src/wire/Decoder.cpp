#include <bit>
#include <cstring>

#include "wire/Codec.h"
#include "wire/WireForm.h"

namespace wire {
namespace {

// What is left of a record, of a list in one piece, or of the whole input.
struct Reader {
    const std::uint8_t* at;
    const std::uint8_t* end;
    const char* endsTooEarly = nullptr;  // the error's text; the end of the whole input has an error of its own

    std::size_t left() const { return static_cast<std::size_t>(end - at); }

    [[noreturn]] void failAtEnd() const {
        if (endsTooEarly) throw Error(endsTooEarly);
        throw EndOfData();
    }
    const std::uint8_t* take(std::uint64_t count) {
        if (left() < count) failAtEnd();
        at += count;
        return at - count;
    }
    std::uint64_t varint() {
        if (at != end && *at < 0x80) return *at++;
        return longVarint();
    }
    std::uint64_t longVarint() {
        std::uint64_t value = 0;
        for (int shift = 0; shift < 70; shift += 7) {
            const std::uint64_t byte = *take(1);
            value |= (byte & 0x7F) << shift;
            if (byte < 0x80) return value;
        }
        throw Error("Invalid varint byte array");
    }
    template <class Bits>
    Bits littleEndian() {
        const std::uint8_t* from = take(sizeof(Bits));
        Bits bits = 0;
        for (std::size_t i = 0; i < sizeof bits; ++i) bits |= Bits{from[i]} << (8 * i);
        return bits;
    }
    // The bytes behind a count, as a reader of their own.
    Reader part(const char* ifItEndsTooEarly) {
        const std::uint64_t count = varint();
        if (left() < count) throw Error("Invalid message length: " + std::to_string(count));
        const std::uint8_t* from = take(count);
        return {from, at, ifItEndsTooEarly};
    }
};

void readRecord(Reader in, const MessageClass& type, void* record);

void readValue(Reader& in, const FieldInfo& field, void* value) {
    switch (field.kind) {
        case Kind::int32_:
        case Kind::enumeration_: *static_cast<std::int32_t*>(value) = static_cast<std::int32_t>(in.varint()); break;
        case Kind::int64_: *static_cast<std::int64_t*>(value) = static_cast<std::int64_t>(in.varint()); break;
        case Kind::bool_: *static_cast<bool*>(value) = static_cast<std::uint32_t>(in.varint()) != 0; break;
        case Kind::float_:
            *static_cast<double*>(value) = std::bit_cast<float>(in.littleEndian<std::uint32_t>());
            break;
        case Kind::double_:
            *static_cast<double*>(value) = std::bit_cast<double>(in.littleEndian<std::uint64_t>());
            break;
        case Kind::string_: {
            const std::uint64_t count = in.varint();
            static_cast<std::string*>(value)->assign(reinterpret_cast<const char*>(in.take(count)), count);
            break;
        }
        case Kind::bytes_: {
            const std::uint64_t count = in.varint();
            const std::uint8_t* from = in.take(count);
            static_cast<Bytes*>(value)->assign(from, from + count);
            break;
        }
        case Kind::message_: readRecord(in.part("Invalid nested message"), *field.message, value); break;
    }
}

// How many elements of this list follow one another, so that it grows once.
std::size_t countElements(Reader in, std::uint64_t tag) {
    std::size_t count = 1;
    for (std::uint64_t size = in.varint(); size < in.left(); size = in.varint()) {
        in.at += size;
        if (in.varint() != tag || in.at == in.end) break;
        ++count;
    }
    return count;
}

void readElement(Reader& in, const FieldInfo& field, std::uint64_t tag, const std::uint8_t*& counted, void* list) {
    if (field.kind == Kind::int32_) {
        auto& numbers = *static_cast<std::vector<std::int32_t>*>(list);
        if (wireTypeOf(field.kind) == static_cast<WireType>(tag & 7))
            return numbers.push_back(static_cast<std::int32_t>(in.varint()));
        for (Reader packed = in.part("Invalid packed repeated data"); packed.at != packed.end;)
            numbers.push_back(static_cast<std::int32_t>(packed.varint()));
        return;
    }
    (void)counted;
    if (field.kind == Kind::bytes_)
        readValue(in, field, &static_cast<std::vector<Bytes>*>(list)->emplace_back());
    else
        readValue(in, field, field.message->append(list));
}
