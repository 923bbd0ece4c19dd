#include "platform/LocalStore.h"

#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <thread>

#ifdef VARN_HAS_LIBSECRET
#include <libsecret/secret.h>
#endif

#include "base/Error.h"
#include "base/Log.h"
#include "platform/Files.h"

namespace platform {

namespace {

constexpr const char* storeName = "VarnSharedObjects";
constexpr const char* protectedName = "VarnProtected";

// A damaged store is kept for whoever wants to look at it, and the game goes on with an empty one.
Json readStore(const char* name) {
    const Folder folder = settingsFolder();
    const std::optional<std::string> text = folder.read(name);
    if (!text) return Json::object();
    Json values = Json::parse(*text, nullptr, false);
    if (values.is_object()) return values;
    trace(std::string(name) + " is damaged and starts anew");
    folder.write(std::string(name) + ".damaged", *text, true);
    return Json::object();
}

void writeStore(const char* name, const Json& values) {
    settingsFolder().write(name, values.dump(1, ' ', false, Json::error_handler_t::replace), true);
}

std::string asText(const Json& value) {
    if (value.is_string()) return value.get<std::string>();
    return value.is_null() ? "" : value.dump();
}

constexpr std::chrono::milliseconds atOnce{300}, whileThePlayerUnlocksIt{30'000};

#ifdef VARN_HAS_LIBSECRET

const SecretSchema* schema() {
    static const SecretSchema* made = secret_schema_new("varn.ProtectedStore", SECRET_SCHEMA_NONE, "key",
                                                        SECRET_SCHEMA_ATTRIBUTE_STRING, nullptr);
    return made;
}

// Asks the secret service, in a thread of its own: it may want a password from the player, or never answer.
// One that is slow once is left alone for the rest of the session. Nothing if it did not answer.
std::optional<std::string> askSecretService(std::function<std::string(GError**)> question,
                                            std::chrono::milliseconds patience = atOnce) {
    static bool answers = true;
    if ((!answers && patience == atOnce) || filesAreKeptElsewhere()) return {};
    std::packaged_task<std::optional<std::string>()> task(
        [question = std::move(question)]() -> std::optional<std::string> {
            GError* error = nullptr;
            std::string answer = question(&error);
            if (!error) return answer;
            g_error_free(error);
            return {};
        });
    std::future<std::optional<std::string>> answer = task.get_future();
    std::thread(std::move(task)).detach();
    if (answer.wait_for(patience) == std::future_status::ready)
        if (std::optional<std::string> text = answer.get()) return text;
    answers = false;
    return {};
}

// An empty text if the service has none.
std::optional<std::string> lookUpSecret(const std::string& key, std::chrono::milliseconds patience) {
    const auto question = [key](GError** error) {
        char* secret = secret_password_lookup_sync(schema(), nullptr, error, "key", key.c_str(), nullptr);
        std::string text = secret ? secret : "";
        secret_password_free(secret);
        return text;
    };
    return askSecretService(question, patience);
}

bool storeSecret(const std::string& key, const std::string& text) {
    return askSecretService([key, text](GError** error) {
               secret_password_store_sync(schema(), SECRET_COLLECTION_DEFAULT, "Varn", text.c_str(), nullptr,
                                          error, "key", key.c_str(), nullptr);
               return std::string();
           })
        .has_value();
}

bool clearSecret(const std::string& key) {
    return askSecretService([key](GError** error) {
               secret_password_clear_sync(schema(), nullptr, error, "key", key.c_str(), nullptr);
               return std::string();
           })
        .has_value();
}

#else

std::optional<std::string> lookUpSecret(const std::string&, std::chrono::milliseconds) {
    return {};
}
bool storeSecret(const std::string&, const std::string&) {
    return false;
}
bool clearSecret(const std::string&) {
    return false;
}

#endif

}  // namespace

LocalStore::LocalStore() : values_(readStore(storeName)) {}

std::optional<std::string> LocalStore::get(std::string_view key) const {
    const auto found = values_.find(key);
    std::string text = found == values_.end() ? "" : asText(*found);
    if (!text.empty()) return text;
    trace("No data found for " + std::string(key));
    return {};
}

void LocalStore::put(std::string_view key, Json value) {
    Json changed = values_;
    changed[std::string(key)] = std::move(value);
    writeStore(storeName, changed);
    values_ = std::move(changed);
}

LocalStore& theLocalStore() {
    static std::filesystem::path folder;
    static std::unique_ptr<LocalStore> store;
    if (const std::filesystem::path now = settingsFolder().path(); !store || now != folder) {
        store = std::make_unique<LocalStore>();
        folder = now;
    }
    return *store;
}

// The file is heard first, and says where a key is: a text is the value itself, which the service has not
// taken; true means that the service has it; null, that it is removed, though the service has not heard of
// it.
std::optional<std::string> ProtectedStore::get(const std::string& key) const {
    std::string text;
    try {
        const Json file = readStore(protectedName);
        const auto found = file.find(key);
        // A guest has no other way back to the city than this key, so one that is known to be there is waited
        // for.
        if (found == file.end() || *found == true)
            text = lookUpSecret(key, found == file.end() ? atOnce : whileThePlayerUnlocksIt).value_or("");
        else
            text = asText(*found);
    } catch (const Error& error) {
        trace(error.what());
    }
    if (text.empty()) return {};
    return text;
}

bool ProtectedStore::set(const std::string& key, const std::string& text) {
    try {
        Json file = readStore(protectedName);
        file[key] = storeSecret(key, text) ? Json(true) : Json(text);
        writeStore(protectedName, file);
        return true;
    } catch (const Error& error) {
        trace(error.what());
        return false;
    }
}

void ProtectedStore::remove(const std::string& key) {
    try {
        Json file = readStore(protectedName);
        if (clearSecret(key))
            file.erase(key);
        else
            file[key] = nullptr;
        writeStore(protectedName, file);
    } catch (const Error& error) {
        trace(error.what());
    }
}

}  // namespace platform
