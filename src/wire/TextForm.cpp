#include <cstdio>

#include "base/Text.h"
#include "wire/Codec.h"
#include "wire/WireForm.h"

namespace wire {
namespace {

// Whoever has one of these can play as its owner.
bool isSecret(const FieldInfo& field) { return field.name == "gameToken" || field.name == "fbToken"; }

void writeQuoted(std::string& out, const char* text, std::size_t length, std::size_t longest) {
    const bool cut = length > longest;
    if (cut) length = longest;
    out += '"';
    for (std::size_t i = 0; i < length; ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        switch (byte) {
            case '\n': out += "\\n"; break;
            case '\r': out += "\\r"; break;
            case '\t': out += "\\t"; break;
            case '"': out += "\\\""; break;
            case '\'': out += "\\'"; break;
            case '\\': out += "\\\\"; break;
            default:
                if (byte >= 0x20 && byte < 0x7F) {
                    out += static_cast<char>(byte);
                } else {
                    char octal[5];
                    std::snprintf(octal, sizeof octal, "\\%03o", byte);
                    out += octal;
                }
        }
    }
    out += cut ? "\"…" : "\"";
}

void writeRecord(std::string& out, MessageView message, std::size_t longest);

void writeValue(std::string& out, const FieldInfo& field, const void* value, std::size_t longest) {
    if (field.kind == Kind::message_) {
        out += '{';
        writeRecord(out, {*field.message, value}, longest);
        out += '}';
        return;
    }
    out += ':';
    if (isSecret(field)) {
        out += "\"***\"";
        return;
    }
    switch (field.kind) {
        case Kind::int32_: out += std::to_string(*static_cast<const std::int32_t*>(value)); break;
        case Kind::int64_: out += std::to_string(*static_cast<const std::int64_t*>(value)); break;
        case Kind::bool_: out += *static_cast<const bool*>(value) ? "true" : "false"; break;
        case Kind::float_:
        case Kind::double_: out += decimalText(*static_cast<const double*>(value)); break;
        case Kind::enumeration_: {
            const std::int32_t number = *static_cast<const std::int32_t*>(value);
            for (const EnumConstant& constant : field.constants)
                if (constant.value == number) {
                    out += constant.name;
                    return;
                }
            out += std::to_string(number);
            break;
        }
        case Kind::string_: {
            const auto& text = *static_cast<const std::string*>(value);
            if (!text.empty()) writeQuoted(out, text.data(), text.size(), longest);
            break;
        }
        case Kind::bytes_: {
            const auto& bytes = *static_cast<const Bytes*>(value);
            if (!bytes.empty()) writeQuoted(out, reinterpret_cast<const char*>(bytes.data()), bytes.size(), longest);
            break;
        }
        case Kind::message_: break;
    }
}

void writeRecord(std::string& out, MessageView message, std::size_t longest) {
    bool isFirst = true;
    const auto write = [&](const FieldInfo& field, const void* value) {
        if (!std::exchange(isFirst, false)) out += ' ';
        out += field.schemaName;
        writeValue(out, field, value, longest);
    };
    for (const FieldInfo& field : message.type.fields()) {
        const void* value = &member<std::byte>(message.record, field.offset);
        if (field.label != Label::repeated) {
            if (isPresent(message.record, field)) write(field, value);
        } else if (field.kind == Kind::int32_) {
            for (const std::int32_t& number : *static_cast<const std::vector<std::int32_t>*>(value)) write(field, &number);
        } else if (field.kind == Kind::bytes_) {
            for (const Bytes& bytes : *static_cast<const std::vector<Bytes>*>(value)) write(field, &bytes);
        } else {
            const MessageClass::Elements records = field.message->elements(value);
            for (std::size_t i = 0; i < records.count; ++i) write(field, records.first + i * field.message->size());
        }
    }
    const std::string_view unknown = member<UnknownFields>(message.record, message.type.unknownFieldsOffset()).encoded();
    if (!unknown.empty()) {
        if (!isFirst) out += ' ';
        out += "unknown:";
        writeQuoted(out, unknown.data(), unknown.size(), longest);
    }
}

}  // namespace

std::string toText(MessageView message, std::size_t longestText) {
    std::string out;
    writeRecord(out, message, longestText);
    return out;
}

}  // namespace wire
