#include <algorithm>
#include <cstdio>

#include "base/Text.h"
#include "wire/Codec.h"
#include "wire/WireForm.h"

namespace wire {
namespace {

// Whoever has one of these can play, buy or be told things as its owner, or knows what a player has only told
// the makers of the game.
bool isSecret(const FieldInfo& field) {
    constexpr std::string_view secrets[] = {
        "orderId", "androidRawPayment", "androidSignature", "iosReceipt", "email", "subject", "body"};
    return field.name.ends_with("Token") || std::ranges::find(secrets, field.name) != std::end(secrets);
}

void writeQuoted(std::string& out, const char* text, std::size_t length, std::size_t longest) {
    const bool cut = length > longest;
    if (cut) length = longest;
    out += '"';
    for (const char character : std::string_view(text, length)) {
        constexpr std::string_view special = "\a\b\f\n\r\t\v\\'\"", letters = "abfnrtv\\'\"";
        const auto byte = static_cast<unsigned char>(character);
        if (const std::size_t i = special.find(character); i != special.npos) {
            out += '\\';
            out += letters[i];
        } else if (byte >= 0x20 && byte <= 0x7F) {
            out += character;
        } else {
            char octal[5];
            std::snprintf(octal, sizeof octal, "\\%03o", byte);
            out += octal;
        }
    }
    out += cut ? "\"…" : "\"";
}

// As number and value. The decoder has read it once, so it is whole.
void writeUnknown(std::string& out, std::string_view encoded, std::size_t longest) {
    const auto take = [&](std::size_t count) {
        const std::string_view taken = encoded.substr(0, count);
        encoded.remove_prefix(count);
        return taken;
    };
    const auto varint = [&] {
        std::uint64_t value = 0;
        for (int shift = 0;; shift += 7) {
            const auto byte = static_cast<unsigned char>(take(1)[0]);
            value |= std::uint64_t{byte & 0x7Fu} << shift;
            if (byte < 0x80) return value;
        }
    };
    while (!encoded.empty()) {
        const std::uint64_t tag = varint();
        const auto wireType = static_cast<WireType>(tag & 7);
        if (!out.empty() && out.back() != '{') out += ' ';
        out += std::to_string(tag >> 3) + ':';
        if (wireType == WireType::varint) {
            out += std::to_string(varint());
        } else if (wireType == WireType::counted) {
            const std::string_view bytes = take(varint());
            writeQuoted(out, bytes.data(), bytes.size(), longest);
        } else {
            const std::string_view bytes = take(wireType == WireType::bits64 ? 8 : 4);
            out += "0x";
            for (auto byte = bytes.rbegin(); byte != bytes.rend(); ++byte) {
                char hex[3];
                std::snprintf(hex, sizeof hex, "%02x", static_cast<unsigned char>(*byte));
                out += hex;
            }
        }
    }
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
        case Kind::int32_:
            out += std::to_string(*static_cast<const std::int32_t*>(value));
            break;
        case Kind::int64_:
            out += std::to_string(*static_cast<const std::int64_t*>(value));
            break;
        case Kind::bool_:
            out += *static_cast<const bool*>(value) ? "true" : "false";
            break;
        case Kind::float_:
        case Kind::double_:
            out += decimalText(*static_cast<const double*>(value));
            break;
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
            if (!bytes.empty())
                writeQuoted(out, reinterpret_cast<const char*>(bytes.data()), bytes.size(), longest);
            break;
        }
        case Kind::message_:
            break;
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
            for (const std::int32_t& number : *static_cast<const std::vector<std::int32_t>*>(value))
                write(field, &number);
        } else if (field.kind == Kind::bytes_) {
            for (const Bytes& bytes : *static_cast<const std::vector<Bytes>*>(value)) write(field, &bytes);
        } else {
            const MessageClass::Elements records = field.message->elements(value);
            for (std::size_t i = 0; i < records.count; ++i)
                write(field, records.first + i * field.message->size());
        }
    }
    writeUnknown(out, member<UnknownFields>(message.record, message.type.unknownFieldsOffset()).encoded(),
                 longest);
}

}  // namespace

std::string toText(MessageView message, std::size_t longestText) {
    std::string out;
    writeRecord(out, message, longestText);
    return out;
}

}  // namespace wire
