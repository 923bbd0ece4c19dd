#pragma once

#include <concepts>
#include <cstddef>
#include <type_traits>
#include <utility>

namespace wire {

// A field that may be absent. Like a std::optional, except that reading an absent one is safe: it gives the
// field's default from the schema, else 0, false, an empty text, or a record in which nothing is set.
//
//     if (message.position) move(*message.position);   // was it sent?
//     int level = *message.level;                      // 0 if it was not
//     snapshot.commons.edit().gem = 5;                 // makes the inner record if there is none
//     message.level = {};                              // absent again
template <class T, int fallback = 0>
class Optional {
public:
    Optional() = default;
    template <class U = T>
    requires(std::convertible_to<U, T> && !std::same_as<std::remove_cvref_t<U>, Optional>) Optional(U&& value)
        : value_(std::forward<U>(value)), present_(true) {}

    bool has_value() const { return present_; }
    // Not for a bool, where it could be taken for the value.
    explicit operator bool() const requires(!std::same_as<T, bool>) { return present_; }

    const T& operator*() const { return value_; }
    const T* operator->() const { return &value_; }
    T value_or(T other) const { return present_ ? value_ : std::move(other); }

    // The value to be changed in place. The field is present from then on.
    T& edit() {
        present_ = true;
        return value_;
    }
    void reset() { *this = {}; }

    bool operator==(const Optional&) const = default;

    // For the codec: where the mark of presence stands, counted from the value.
    static constexpr std::size_t presenceOffset() { return offsetof(Optional, present_); }

private:
    static T unset() {
        if constexpr (std::is_class_v<T>)
            return {};
        else
            return static_cast<T>(fallback);
    }

    T value_ = unset();
    bool present_ = false;
};

// A required text, number of 64 bits or inner record. Encoding fails while it has no value.
template <class T>
using Required = Optional<T>;

}  // namespace wire
