#pragma once

#include <string>
#include <string_view>
#include <utility>

namespace wire {

// What a record brought along that this program does not know, in wire form. It goes out again with the
// record, so that an older client does not wipe out what a newer one has stored.
class UnknownFields {
public:
    UnknownFields() = default;
    UnknownFields(UnknownFields&& other) noexcept : encoded_(std::exchange(other.encoded_, nullptr)) {}
    UnknownFields(const UnknownFields& other)
        : encoded_(other.encoded_ ? new std::string(*other.encoded_) : nullptr) {}
    UnknownFields& operator=(UnknownFields other) noexcept {
        std::swap(encoded_, other.encoded_);
        return *this;
    }
    ~UnknownFields() { delete encoded_; }

    std::string_view encoded() const { return encoded_ ? std::string_view(*encoded_) : std::string_view(); }
    void append(std::string_view encodedField) {
        if (!encoded_) encoded_ = new std::string;
        *encoded_ += encodedField;
    }
    bool operator==(const UnknownFields& other) const { return encoded() == other.encoded(); }

private:
    // Hardly any record has some, so they cost it one pointer. Not a std::unique_ptr, which would take the
    // records their standard layout, and the codec the offsets of their fields.
    std::string* encoded_ = nullptr;
};

}  // namespace wire
