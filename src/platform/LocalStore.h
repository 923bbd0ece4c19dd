#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace platform {

// What the game remembers between runs: text keys with a text, a boolean, a whole number or null. Every
// change is on the disk when the call returns. A failure is thrown, and the old value then stands.
class LocalStore {
public:
    LocalStore();

    // As text: true reads "true", 7 reads "7". Absent, null and empty are all nothing.
    std::optional<std::string> get(std::string_view key) const;
    void set(std::string_view key, std::string_view text) { put(key, text); }
    void set(std::string_view key, const char* text) { put(key, text); }
    void set(std::string_view key, bool value) { put(key, value); }
    void set(std::string_view key, std::int32_t value) { put(key, value); }
    void remove(std::string_view key) { put(key, nullptr); }

private:
    void put(std::string_view key, Json value);
    Json values_;
};

LocalStore& theLocalStore();

// For what nobody else may read: the player's key to the game account. It lies in the system's secret service
// if one answers at once, else in a file that only its owner can read.
class ProtectedStore {
public:
    std::optional<std::string> get(const std::string& key) const;
    bool set(const std::string& key, const std::string& text);
    void remove(const std::string& key);
};

}  // namespace platform
