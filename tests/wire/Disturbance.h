/*
 * Walks a record through its table of fields and overwrites values in memory, without knowing the
 * C++ type. Inner records and lists are reached by recursion; encoded bytes are decoded, disturbed
 * and encoded again, and JSON inside of texts is parsed, changed and dumped. The choices come from
 * one seeded generator, so the same seed with the same calls gives the same changes, and one more
 * draw anywhere alters what follows. calm must be at least 1, as it becomes a divisor.
 */
#pragma once

#include <climits>
#include <cmath>
#include <random>

#include "base/Json.h"
#include "wire/Codec.h"
#include "wire/Messages.h"
#include "wire/WireForm.h"

// Changes messages as a server might that has gone mad: they stay well-formed, but numbers become absurd,
// parts are missing, and lists are cut or say things twice.
class Disturbance {
public:
    explicit Disturbance(unsigned seed) : random_(seed) {}

    // About one value in `calm` changes.
    void disturb(const wire::MessageClass& type, void* record, int calm) {
        for (const wire::FieldInfo& field : type.fields()) {
            // Just an address so far; the field's kind says later what it is cast to.
            void* value = &wire::member<std::byte>(record, field.offset);
            if (field.label == wire::Label::repeated)
                disturbList(field, value, calm);
            else
                disturbValue(field, record, value, calm);
        }
    }
    Bytes disturbed(const wire::MessageClass& type, const Bytes& data, int calm) {
        const std::shared_ptr<void> record = type.make();
        try {
            wire::decode(data, type, record.get());
            disturb(type, record.get(), calm);
            return wire::encode({type, record.get()});
        } catch (const Error&) {
            return data;  // it is none, or lacks what no message may lack
        }
    }
    // Data files travel as texts. They keep their form, too.
    void disturbText(std::string& text) {
        Json file = Json::parse(text, nullptr, false);
        // A failed parse gives a discarded value here instead of an exception, and that is not
        // structured. Texts that are not JSON, bare numbers, empty containers and about one in
        // eight of the other files are replaced as a whole, by nothing or by 100,000 letters.
        if (!file.is_structured() || file.empty() || upTo(8) == 0) {
            text = upTo(2) ? "" : std::string(100'000, 'W');
            return;
        }
        for (unsigned count = 1 + upTo(3); count > 0; --count) disturbJson(file);
        text = file.dump();
    }
    // Gives 0 to count - 1. A count of 0 would divide by zero, so callers that pass a size check
    // for emptiness first.
    unsigned upTo(unsigned count) { return random_() % count; }

private:
    void disturbValue(const wire::FieldInfo& field, void* record, void* value, int calm) {
        // Inner records are visited whatever the draw below says, even if they are marked absent:
        // the flag may be switched on next and bring the changed content to light.
        if (field.kind == wire::Kind::message_) disturb(*field.message, value, calm);
        if (upTo(static_cast<unsigned>(calm)) != 0) return;
        // An offset of 0 means that the field has no presence flag. With calm 10, a field that has
        // one flips it about one time in 20 and gets a new value as often.
        if (field.presenceOffset && upTo(2) == 0) {
            wire::member<bool>(record, field.presenceOffset) ^= true;
            return;
        }
        switch (field.kind) {
            // The cast keeps the low 32 bits: INT64_MAX becomes -1, and 4294967296 becomes 0.
            case wire::Kind::int32_:
            case wire::Kind::enumeration_:
                *static_cast<std::int32_t*>(value) = static_cast<std::int32_t>(number());
                break;
            case wire::Kind::int64_:
                *static_cast<std::int64_t*>(value) = number();
                break;
            case wire::Kind::bool_:
                *static_cast<bool*>(value) ^= true;
                break;
            // Both kinds are held as double in memory, so one pointer type serves them.
            case wire::Kind::float_:
            case wire::Kind::double_: {
                constexpr double odd[] = {0, -1, 1e-300, 1e300, INFINITY, -INFINITY, NAN, 2147483648.0};
                *static_cast<double*>(value) = odd[upTo(std::size(odd))];
                break;
            }
            case wire::Kind::string_:
                disturbText(*static_cast<std::string*>(value));
                break;
            case wire::Kind::bytes_:
                disturbBytes(*static_cast<Bytes*>(value));
                break;
            // Its fields have had their turn at the top of this method.
            case wire::Kind::message_:
                break;
        }
    }
    void disturbList(const wire::FieldInfo& field, void* list, int calm) {
        const bool changes = upTo(static_cast<unsigned>(calm)) == 0;
        if (field.kind == wire::Kind::int32_) {
            if (changes)
                static_cast<std::vector<std::int32_t>*>(list)->push_back(static_cast<std::int32_t>(number()));
            return;
        }
        if (field.kind == wire::Kind::bytes_) {
            auto& parts = *static_cast<std::vector<Bytes>*>(list);
            // Parts that hold a known record are disturbed even if the list itself does not
            // change; other bytes stay as they are.
            if (const wire::MessageClass* record = recordIn(field))
                for (Bytes& part : parts) part = disturbed(*record, part, calm);
            if (changes) disturbBytes(parts.emplace_back());
            return;
        }
        if (changes)  // one with nothing in it, or full of nonsense
            for (unsigned count = 1 + upTo(3); count > 0; --count)
                disturb(*field.message, field.message->append(list), 2);
        // About one in eight of the changed lists gets its first element 900 times more, and its
        // elements are not visited after that.
        if (changes && upTo(8) == 0 && field.message->elements(list).count > 0)
            return repeatFirst(field, list);
        // Fetched after the appending, since a growing list may move its elements. The type is
        // erased, so the step from one element to the next is size() bytes.
        const auto elements = field.message->elements(list);
        for (std::size_t i = 0; i < elements.count; ++i)
            disturb(*field.message, const_cast<std::byte*>(elements.first) + i * field.message->size(), calm);
    }
    void disturbJson(Json& json) {
        // Goes down one random branch. At each level it stops about one time in 50 and replaces
        // the whole container by null or an empty array. The emptiness check also keeps upTo from
        // a count of 0.
        if (json.is_structured() && !json.empty() && upTo(50) != 0) {
            auto part = json.begin();
            std::advance(part, upTo(static_cast<unsigned>(json.size())));
            return disturbJson(*part);
        }
        // About one number in eight falls through to the last branch and loses its type, like
        // three strings in four.
        if (json.is_number() && upTo(8) != 0)
            json = number();
        else if (json.is_string() && upTo(4) == 0)
            json = std::string(100'000, 'W');
        else
            json = upTo(2) ? Json() : Json::array();
    }
    // Records that travel as bytes inside of others.
    static const wire::MessageClass* recordIn(const wire::FieldInfo& field) {
        // Goes by the field's name alone, so a renamed field would count as plain bytes without
        // any error.
        return field.name == "deltaTimes"         ? &wire::BattleDeltaTimePack::messageClass
               : field.name == "deploys"          ? &wire::DeploymentMessage::messageClass
               : field.name == "tutorialProgress" ? &wire::Tutorial::messageClass
                                                  : nullptr;
    }
    void disturbBytes(Bytes& bytes) {
        if (bytes.empty() || upTo(4) == 0)
            bytes = Bytes(upTo(20), static_cast<std::uint8_t>(random_()));
        else
            bytes[upTo(static_cast<unsigned>(bytes.size()))] = static_cast<std::uint8_t>(random_());
    }
    static void repeatFirst(const wire::FieldInfo& field, void* list) {
        try {
            // Encoded once, before the list grows: append may move the first element, but these
            // bytes stay. If encoding fails, nothing has been added.
            const Bytes first = wire::encode({*field.message, field.message->elements(list).first});
            for (int i = 0; i < 900; ++i) wire::decode(first, *field.message, field.message->append(list));
        } catch (const Error&) {
            // It lacks what no record may lack.
        }
    }
    // Mixes the edges of 32 and 64 bits with ordinary values. Beyond 1LL << 53 a double no longer
    // holds every integer.
    std::int64_t number() {
        constexpr std::int64_t odd[] = {0,  1,   -1,        2,         INT_MAX,   INT_MIN,    INT64_MAX,
                                        11, -19, 1'000'000, INT64_MIN, 1LL << 53, 4294967296, 100};
        return odd[upTo(std::size(odd))];
    }

    std::mt19937 random_;
};
