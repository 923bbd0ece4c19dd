/*
 * Reads and writes what the game remembers, and sends each key to one of two stores. Keys of the
 * profile go to the protected store, the others to the local store. Access to the local store runs
 * through withStore, which turns an exception into an empty result, so callers see a failed read
 * as absent data and a failed write as false.
 */
#include "services/EncryptedLocalStoreUtil.h"

#include <cassert>

#include "base/Error.h"
#include "base/Log.h"

std::string_view ConfigFileNameUtil::getShortNameForFile(std::string_view key) {
    static constexpr struct {
        std::string_view key, shortName;
    } names[] = {{KEY_USER_PROFILE, "pro"},
                 {KEY_CONFIG_FILE_NAME_DOMAIN, "dom"},
                 {KEY_CONFIG_FILE_NAME_CLIENT, "cli"},
                 {KEY_CONFIG_FILE_NAME_LANGUAGE, "lan"},
                 {KEY_CONFIG_FILE_NAME_NPC_CITIES, "npc"},
                 {KEY_CONFIG_FILE_NAME_VISUAL, "vis"},
                 {KEY_CONFIG_FILE_NAME_ACHIEVEMENT, "ach"},
                 {KEY_DUMMY_TRACKING_ID, "tid"},
                 {KEY_DEVICE_ID, "did"},
                 {KEY_MUSIC_ENABLED, "mxe"}};
    for (const auto& name : names)
        if (name.key == key) return name.shortName;
    return "unknown";
}

namespace EncryptedLocalStoreUtil {
namespace {

// Goes by the beginning of the key, so a profile key with a suffix is covered, too.
// KEY_PROFILE_PLACES begins differently and is not.
bool isProtected(std::string_view key) {
    return key.starts_with(ConfigFileNameUtil::KEY_USER_PROFILE);
}

// Each time anew: what was in the way may have gone.
template <class Work>
auto withStore(Work work) -> decltype(work(platform::theLocalStore())) {
    // Fetching the store stands inside the try as well, so a failure to open it is handled like a
    // failure of the work.
    try {
        return work(platform::theLocalStore());
    } catch (const Error& error) {
        trace(error.what());
        return {};
    }
}

}  // namespace

std::optional<std::string> getLocalData(std::string_view key) {
    assert(!isProtected(key));
    return withStore([&](const platform::LocalStore& store) { return store.get(key); });
}

void getProtectedData(std::string_view key, const Owner& owner, std::function<void(const Protected&)> then) {
    platform::ProtectedStore().get(
        std::string(key), owner, [key = std::string(key), then = std::move(then)](const Protected& answer) {
            // Trouble is passed on and not taken for an empty store; otherwise an old copy could
            // be put in the place of a profile that just cannot be read now.
            if (answer.trouble != platform::ProtectedStore::Trouble::none || !answer.text.empty())
                return then(answer);
            // Older versions kept it among the rest. It leaves there only once it is safe.
            const auto old = withStore([&](const platform::LocalStore& store) { return store.get(key); });
            // If the protected store refuses the text, the old entry stays and the next call tries
            // again. The caller gets the old text either way, or an empty one if there was none.
            if (old && platform::ProtectedStore().set(key, *old)) setLocalData({{key, nullptr}});
            then({old.value_or("")});
        });
}

std::string getProfilePlaces() {
    const std::string key(ConfigFileNameUtil::KEY_PROFILE_PLACES),
        places = platform::ProtectedStore().note(key);
    return places.empty() ? getLocalData(key).value_or("") : places;  // where older versions kept it
}
bool setProfilePlaces(const std::string& text) {
    return platform::ProtectedStore().setNote(std::string(ConfigFileNameUtil::KEY_PROFILE_PLACES), text);
}

bool setLocalData(std::string_view key, const Json& value) {
    // The protected store takes plain text, so the value has to be a JSON string here.
    if (isProtected(key)) return platform::ProtectedStore().set(std::string(key), value.get<std::string>());
    return setLocalData({{std::string(key), value}});
}
bool setLocalData(const std::map<std::string, Json>& news) {
    return withStore([&](platform::LocalStore& store) {
        store.set(news);
        return true;
    });
}

void removeLocalData(std::string_view key) {
    if (isProtected(key)) platform::ProtectedStore().remove(std::string(key));
    // Done for protected keys as well: an old copy may still lie in the local store, and
    // getProtectedData would bring the removed profile back from it.
    setLocalData({{std::string(key), nullptr}});
}

void setLocalDataSoon(const std::map<std::string, Json>& news) {
    // The result is dropped, so a failure shows only in the trace that withStore writes.
    withStore([&](platform::LocalStore& store) {
        store.setSoon(news);
        return true;
    });
}

}  // namespace EncryptedLocalStoreUtil
