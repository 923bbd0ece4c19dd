#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "wire/Optional.h"
#include "wire/UnknownFields.h"

namespace wire {

class MessageClass;
enum class MessageTypes : std::int32_t;

enum class Kind : std::uint8_t {
    int32_,
    int64_,
    bool_,
    enumeration_,
    float_,
    double_,
    string_,
    bytes_,
    message_
};
enum class Label : std::uint8_t { required, optional, repeated };

// How a value says where it ends.
enum class WireType : std::uint8_t { varint = 0, bits64 = 1, counted = 2, bits32 = 5 };

constexpr WireType wireTypeOf(Kind kind) {
    switch (kind) {
        case Kind::float_:
            return WireType::bits32;
        case Kind::double_:
            return WireType::bits64;
        case Kind::string_:
        case Kind::bytes_:
        case Kind::message_:
            return WireType::counted;
        default:
            return WireType::varint;
    }
}

struct EnumConstant {
    std::int32_t value;
    std::string_view name;
};

// One field of a record: how it travels, and where it stands in the record.
struct FieldInfo {
    std::uint16_t tag;  // what stands in front of each value: the field's number and the wire type
    Kind kind;
    Label label;
    std::uint16_t offset;
    std::uint16_t presenceOffset;  // 0: the field is always there
    std::string_view name;         // as the program calls it
    std::string_view schemaName;   // as log lines call it
    const MessageClass* message;
    std::span<const EnumConstant> constants;

    std::uint32_t number() const { return tag >> 3; }
};

// What is known of a class of records at run time. There is one for each, so its address tells the class.
class MessageClass {
public:
    std::string_view name() const { return name_; }
    std::string qualifiedName() const { return "varn.protobuf.messages::" + std::string(name_); }
    std::span<const FieldInfo> fields() const { return fields_; }
    // Under which it travels. 0 for a record that is only a part of others.
    MessageTypes number() const { return number_; }

    // A new record of this class.
    std::shared_ptr<void> make() const { return {make_(), destroy_}; }

    // For the codec, which knows records only by their fields.
    struct Elements {
        const std::byte* first;
        std::size_t count;
    };
    Elements elements(const void* list) const { return list_.elements(list); }
    void clear(void* record) const { clear_(record); }
    void* append(void* list) const { return list_.append(list); }
    void reserve(void* list, std::size_t more) const { list_.reserve(list, more); }
    std::size_t size() const { return size_; }
    std::size_t unknownFieldsOffset() const { return unknownFieldsOffset_; }

private:
    // What can be done with a std::vector of these records.
    struct ListOperations {
        Elements (*elements)(const void*);
        void* (*append)(void*);
        void (*reserve)(void*, std::size_t);
    };
    template <class Record, bool inLists>
    friend constexpr MessageClass classOf(std::string_view name, std::span<const FieldInfo> fields);
    template <class Record>
    static constexpr ListOperations listOperations();

    std::string_view name_;
    std::span<const FieldInfo> fields_;
    MessageTypes number_;
    std::size_t size_;
    std::size_t unknownFieldsOffset_;
    void* (*make_)();
    void (*destroy_)(void*);
    void (*clear_)(void*);
    ListOperations list_;
};

// All of the schema, in its order.
std::span<const MessageClass* const> allMessageClasses();
// Null for a number that no record has.
const MessageClass* messageClassOf(MessageTypes number);

template <class T>
inline constexpr std::uint16_t presenceOffsetOf = 0;
template <class T, int fallback>
inline constexpr std::uint16_t presenceOffsetOf<Optional<T, fallback>> =
    Optional<T, fallback>::presenceOffset();

template <class Field>
constexpr FieldInfo fieldInfo(std::uint8_t number, Kind kind, Label label, std::size_t offset,
                              std::string_view name, std::string_view schemaName, const MessageClass* message,
                              std::span<const EnumConstant> constants) {
    const std::uint16_t presence = presenceOffsetOf<Field>;
    const auto tag = static_cast<std::uint16_t>(number << 3 | static_cast<int>(wireTypeOf(kind)));
    return {tag,
            kind,
            label,
            static_cast<std::uint16_t>(offset),
            static_cast<std::uint16_t>(presence ? offset + presence : 0),
            name,
            schemaName,
            message,
            constants};
}

template <class Record>
constexpr MessageClass::ListOperations MessageClass::listOperations() {
    using List = std::vector<Record>;
    return {[](const void* list) {
                const List& records = *static_cast<const List*>(list);
                return Elements{reinterpret_cast<const std::byte*>(records.data()), records.size()};
            },
            [](void* list) -> void* { return &static_cast<List*>(list)->emplace_back(); },
            [](void* list, std::size_t more) {
                List& records = *static_cast<List*>(list);
                records.reserve(records.size() + more);
            }};
}

template <class Record, bool inLists>
constexpr MessageClass classOf(std::string_view name, std::span<const FieldInfo> fields) {
    MessageClass type{};
    type.name_ = name;
    type.fields_ = fields;
    if constexpr (requires { Record::messageType; }) type.number_ = Record::messageType;
    type.size_ = sizeof(Record);
    type.unknownFieldsOffset_ = offsetof(Record, unknownFields);
    type.make_ = []() -> void* { return new Record; };
    type.destroy_ = [](void* record) { delete static_cast<Record*>(record); };
    type.clear_ = [](void* record) { *static_cast<Record*>(record) = {}; };
    if constexpr (inLists) type.list_ = MessageClass::listOperations<Record>();
    return type;
}

}  // namespace wire
