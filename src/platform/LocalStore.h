#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/Json.h"
#include "base/Owner.h"

namespace platform {

// What the game remembers between runs: text keys with a text, a boolean, a whole number or null.
class LocalStore {
public:
    LocalStore();

    // As text: true reads "true", 7 reads "7". Absent, null and empty are all nothing.
    std::optional<std::string> get(std::string_view key) const;

    // On the disk when the call returns. A failure is thrown, and the old value then stands.
    void set(std::string_view key, const Json& value) { set({{std::string(key), value}}); }
    void set(const std::map<std::string, Json>& news);  // in one go
    void remove(std::string_view key) { set(key, nullptr); }

    // Known at once and written beside the loop, so that nothing on the screen waits for the disk. What
    // cannot be written is tried again with the next change.
    void setSoon(const std::map<std::string, Json>& news);
    void finishWriting() { set(std::map<std::string, Json>()); }

private:
    struct Writer;
    Json values_;
    std::shared_ptr<Writer> writer_;
};

LocalStore& theLocalStore();

// For what nobody else may read: the player's key to the game account. It lies in the system's secret
// service, or in a file that only its owner can read as long as the service has not taken it.
//
// The service may want a password from the player, take its time or never answer. Nobody waits for it.
class ProtectedStore {
public:
    enum class Trouble {
        none,
        locked,     // the service does not give it out
        lost,       // the service had it once, and knows nothing of it now
        unreadable  // the file that says where it is cannot be read
    };
    struct Answer {
        std::string text{};  // empty: none
        Trouble trouble = Trouble::none;
    };
    // Answers once: within the call, or later if the service has to be asked.
    void get(const std::string& key, const Owner& owner, std::function<void(const Answer&)> then) const;
    // On the disk when it returns. False if that failed.
    [[nodiscard]] bool set(const std::string& key, const std::string& text);
    void remove(const std::string& key);
    // What belongs to the secrets without being one. It stays in their file, and is known at once.
    std::string note(const std::string& key) const;
    [[nodiscard]] bool setNote(const std::string& key, const std::string& text);
};

// The service as the store needs it. Each call may last as long as it likes: it has a thread of its own.
class SecretService {
public:
    virtual ~SecretService() = default;
    // An empty text if there is none; nothing if it will not say.
    virtual std::optional<std::string> lookUp(const std::string& key) = 0;
    virtual bool store(const std::string& key, const std::string& text) = 0;
    virtual void clear(const std::string& key) = 0;
};
// For tests. None: the system's own, unless the game's files are kept elsewhere.
void useSecretService(std::shared_ptr<SecretService> service);

}  // namespace platform
