/*
 * Fills a record of a given message class with random values and writes the same values down in
 * protobuf's text format, so that a second encoder can be given the same content. fill goes
 * through the table of fields, writeValue adds the name with a colon or braces, and scalar stores
 * a value and returns its text together, so the two do not drift apart. Inner records lead back to
 * fill. The seed, the filling and the order of calls determine the result.
 */
#pragma once

#include <cmath>
#include <cstdio>
#include <limits>
#include <memory>
#include <random>
#include <string>

#include "wire/Codec.h"
#include "wire/WireForm.h"

// A record with made-up content, and the same content as protoc reads it.
struct MadeUpRecord {
    std::shared_ptr<void> record;
    // Has no name or braces around the whole; whoever embeds it in a larger message adds them.
    std::string text;
};

class MadeUpContent {
public:
    // Which optional fields have a value, and which lists are not empty.
    enum class Filling { none, some, all };

    MadeUpContent(Filling filling, unsigned seed) : filling_(filling), random_(seed) {}

    MadeUpRecord make(const wire::MessageClass& type) {
        MadeUpRecord made{type.make(), {}};
        fill(type, made.record.get(), made.text);
        return made;
    }

private:
    // With Filling::all, a type that held a list of itself would never come to an end here.
    void fill(const wire::MessageClass& type, void* record, std::string& text) {
        for (const wire::FieldInfo& field : type.fields()) {
            void* value = &wire::member<std::byte>(record, field.offset);
            if (field.label == wire::Label::repeated) {
                // The count is drawn once. A wanted list is never empty, and half of the time it
                // has one element, as 1 stands twice among the four choices.
                for (int count = isWanted() ? oneOf({1, 1, 2, 3}) : 0; count > 0; --count)
                    writeValue(field, append(field, value), text);
            } else if (field.label == wire::Label::required || isWanted()) {
                writeValue(field, value, text);
                // The flag has to agree with the text, which already names the field. Skipped
                // fields keep what make() gave them and do not appear in the text.
                if (field.presenceOffset) wire::member<bool>(record, field.presenceOffset) = true;
            }
        }
    }

    // The address holds until the list grows again, so the value has to be written before the next
    // append.
    static void* append(const wire::FieldInfo& field, void* list) {
        if (field.kind == wire::Kind::int32_)
            return &static_cast<std::vector<std::int32_t>*>(list)->emplace_back();
        if (field.kind == wire::Kind::bytes_) return &static_cast<std::vector<Bytes>*>(list)->emplace_back();
        return field.message->append(list);
    }

    void writeValue(const wire::FieldInfo& field, void* value, std::string& text) {
        text += field.schemaName;
        if (field.kind == wire::Kind::message_) {
            text += '{';
            fill(*field.message, value, text);
            text += '}';
            return;
        }
        // The space separates this value from the next field's name; after a closing brace none is
        // needed.
        text += ':' + scalar(field, value) + ' ';
    }

    std::string scalar(const wire::FieldInfo& field, void* value) {
        using wire::Kind;
        switch (field.kind) {
            case Kind::int32_:
                return std::to_string(*static_cast<std::int32_t*>(value) =
                                          static_cast<std::int32_t>(integer(32)));
            case Kind::int64_:
                return std::to_string(*static_cast<std::int64_t*>(value) = integer(64));
            case Kind::bool_:
                return (*static_cast<bool*>(value) = oneOf({0, 1})) ? "true" : "false";
            case Kind::enumeration_: {
                // The text uses the constant's name, so numbers without a name do not come up. The
                // list of constants must not be empty.
                const wire::EnumConstant& constant = field.constants[random_() % field.constants.size()];
                *static_cast<std::int32_t*>(value) = constant.value;
                return std::string(constant.name);
            }
            case Kind::float_:
                // Rounded to float before it is stored: 0.1 becomes 0.10000000149011612, and the
                // text says the same.
                return decimal(*static_cast<double*>(value) = static_cast<float>(real()));
            case Kind::double_:
                return decimal(*static_cast<double*>(value) = real());
            case Kind::string_:
                return quoted(*static_cast<std::string*>(value) = characters());
            case Kind::bytes_: {
                // The length is given because the literal begins with a zero byte, where a plain C
                // string would end. 0xFF never occurs in UTF-8, so this tail is for bytes and not
                // for strings.
                std::string bytes = characters() + std::string("\0\xFF\x80", oneOf({0, 3}));
                static_cast<Bytes*>(value)->assign(bytes.begin(), bytes.end());
                return quoted(bytes);
            }
            case Kind::message_:
                break;
        }
        return {};
    }

    // Any width is as likely as any other, so that varints of every length come up.
    std::int64_t integer(int bits) {
        // Two draws make 64 bits, and the shift leaves room for 1 to 64 of them. The complement
        // turns small values into small negative ones: 0 into -1, 5 into -6.
        const std::uint64_t value = (std::uint64_t{random_()} << 32 | random_()) >> (random_() % 64);
        const std::int64_t number = static_cast<std::int64_t>(oneOf({0, 1}) ? value : ~value);
        return bits == 32 ? static_cast<std::int32_t>(number) : number;
    }
    double real() {
        // Infinity prints as inf, which the text format accepts. -0.0 equals 0 but has another bit
        // pattern, so the encoded bytes tell them apart.
        const double special[] = {0, -0.0, 0.1, -12.5, 1e30, std::numeric_limits<double>::infinity()};
        return special[random_() % std::size(special)];
    }
    std::string characters() {
        // 127 is the greatest length that fits into one varint byte; 300 takes two, 0xAC 0x02.
        const std::string texts[] = {"", "a", "Kösem \"€😀\"\n", std::string(127, 'x'), std::string(300, 'y')};
        return texts[random_() % std::size(texts)];
    }

    static std::string decimal(double value) {
        char text[40];
        // 17 significant digits are enough to read back the same double, and the longest such text
        // has 24 characters.
        std::snprintf(text, sizeof text, "%.17g", value);
        return text;
    }
    static std::string quoted(const std::string& bytes) {
        std::string text = "\"";
        for (const char byte : bytes) {
            char octal[5];
            // Every byte is escaped, so quotes and line breaks need no case of their own: the
            // letter a becomes \141. Without the cast a negative char would be widened and give
            // more digits than the buffer holds.
            std::snprintf(octal, sizeof octal, "\\%03o", static_cast<unsigned char>(byte));
            text += octal;
        }
        return text + '"';
    }

    bool isWanted() { return filling_ == Filling::all || (filling_ == Filling::some && oneOf({0, 1})); }
    int oneOf(std::initializer_list<int> choices) { return choices.begin()[random_() % choices.size()]; }

    Filling filling_;
    std::mt19937 random_;
};
