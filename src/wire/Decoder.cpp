#include <algorithm>
#include <bit>
#include <cstring>

#include "wire/Codec.h"
#include "wire/WireForm.h"

namespace wire {
namespace {

// For the lists of a message, in bytes. An empty record travels in two of them, but may take a thousand here,
// and a server or client with bad intentions could ask for all the memory there is.
constexpr std::size_t roomForLists = 64 << 20;
// Nobody has so many of anything. What is made of each record, a building in the scene or a line of the log,
// takes far more than the record itself.
constexpr std::size_t longestList = 1'000;

// What is left of a record, of a list in one piece, or of the whole input.
struct Reader {
    const std::uint8_t* at;
    const std::uint8_t* end;
    std::size_t* room;                   // that the lists have left
    const char* endsTooEarly = nullptr;  // the error's text, if it is not the whole input that ends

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
        constexpr std::size_t longest = 10;
        const std::uint8_t *byte = at, *const last = at + std::min(left(), longest);
        std::uint64_t value = 0;
        for (int shift = 0; byte != last; shift += 7) {
            value |= std::uint64_t{*byte & 0x7Fu} << shift;
            if (*byte++ < 0x80) {
                at = byte;
                return value;
            }
        }
        if (left() < longest) failAtEnd();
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
        return {from, at, room, ifItEndsTooEarly};
    }
    void takeRoom(std::size_t bytes) {
        if (bytes > *room) throw Error("The message is too large for the memory");
        *room -= bytes;
    }
};

void readRecord(Reader in, const MessageClass& type, void* record);

void readValue(Reader& in, const FieldInfo& field, void* value) {
    switch (field.kind) {
        case Kind::int32_:
        case Kind::enumeration_:
            *static_cast<std::int32_t*>(value) = static_cast<std::int32_t>(in.varint());
            break;
        case Kind::int64_:
            *static_cast<std::int64_t*>(value) = static_cast<std::int64_t>(in.varint());
            break;
        case Kind::bool_:
            *static_cast<bool*>(value) = static_cast<std::uint32_t>(in.varint()) != 0;
            break;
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
        case Kind::message_:
            readRecord(in.part("Invalid nested message"), *field.message, value);
            break;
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

void readElement(Reader& in, const FieldInfo& field, WireType wireType, void* list) {
    if (field.kind == Kind::int32_) {
        auto& numbers = *static_cast<std::vector<std::int32_t>*>(list);
        if (wireType == WireType::varint) return numbers.push_back(static_cast<std::int32_t>(in.varint()));
        for (Reader packed = in.part("Invalid packed repeated data"); packed.at != packed.end;)
            numbers.push_back(static_cast<std::int32_t>(packed.varint()));
    } else if (field.kind == Kind::bytes_) {
        in.takeRoom(sizeof(Bytes));
        readValue(in, field, &static_cast<std::vector<Bytes>*>(list)->emplace_back());
    } else {
        if (field.message->elements(list).count == longestList) throw Error("A list without end");
        in.takeRoom(field.message->size());
        readValue(in, field, field.message->append(list));
    }
}

void skip(Reader& in, WireType wireType) {
    switch (wireType) {
        case WireType::varint:
            in.varint();
            break;
        case WireType::bits64:
            in.take(8);
            break;
        case WireType::bits32:
            in.take(4);
            break;
        case WireType::counted:
            in.take(in.varint());
            break;
        default:
            throw Error("Invalid wire type: " + std::to_string(static_cast<int>(wireType)));
    }
}

// The place in the table of the field that this tag announces, else the table's size. Numbers in a list may
// also come in one piece.
std::size_t findField(std::span<const FieldInfo> fields, std::uint64_t tag) {
    const auto isMeant = [tag](const FieldInfo& field) {
        return field.tag == tag || (field.label == Label::repeated && field.kind == Kind::int32_ &&
                                    tag == (field.number() << 3 | static_cast<unsigned>(WireType::counted)));
    };
    return static_cast<std::size_t>(std::find_if(fields.begin(), fields.end(), isMeant) - fields.begin());
}

void readRecord(Reader in, const MessageClass& type, void* record) {
    const std::span<const FieldInfo> fields = type.fields();
    std::uint64_t seen = 0;  // by place in the table
    std::size_t next = 0;    // fields usually come in order, so the search starts behind the last one
    while (in.at != in.end) {
        const std::uint8_t* const start = in.at;
        const std::uint64_t tag = in.varint();
        const auto wireType = static_cast<WireType>(tag & 7);

        std::size_t i = next;
        while (i < fields.size() && fields[i].tag < tag) ++i;
        if (i == fields.size() || fields[i].tag != tag) i = findField(fields, tag);
        if (i == fields.size()) {
            skip(in, wireType);
            member<UnknownFields>(record, type.unknownFieldsOffset())
                .append({reinterpret_cast<const char*>(start), static_cast<std::size_t>(in.at - start)});
            continue;
        }
        next = i;
        const FieldInfo& field = fields[i];
        void* const value = &member<std::byte>(record, field.offset);
        if (field.label == Label::repeated) {
            if (field.kind == Kind::message_ && !(seen >> i & 1))
                field.message->reserve(value, std::min(countElements(in, tag), longestList));
            seen |= std::uint64_t{1} << i;
            readElement(in, field, wireType, value);
            continue;
        }
        if (seen >> i & 1)
            throw Error("Bad data format: " + std::string(type.name()) + "." + std::string(field.name) +
                        " cannot be set twice.");
        seen |= std::uint64_t{1} << i;
        if (field.presenceOffset != 0) {
            bool& isThere = member<bool>(record, field.presenceOffset);
            if (isThere && field.kind == Kind::message_) field.message->clear(value);
            isThere = true;
        }
        readValue(in, field, value);
    }
}

}  // namespace

void decode(std::span<const std::uint8_t> bytes, const MessageClass& type, void* record) {
    std::size_t room = roomForLists;
    readRecord({bytes.data(), bytes.data() + bytes.size(), &room}, type, record);
}

}  // namespace wire
