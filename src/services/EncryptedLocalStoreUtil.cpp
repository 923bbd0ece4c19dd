#include "services/EncryptedLocalStoreUtil.h"

#include <cassert>

#include "base/Error.h"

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

bool isProtected(std::string_view key) {
    return key.starts_with(ConfigFileNameUtil::KEY_USER_PROFILE);
}

}  // namespace

std::optional<std::string> getLocalData(std::string_view key) {
    assert(!isProtected(key));
    return platform::theLocalStore().get(key);
}

void getProtectedData(std::string_view key, std::function<void(const Protected&)> then) {
    platform::ProtectedStore().get(
        std::string(key), [key = std::string(key), then = std::move(then)](const Protected& answer) {
            if (answer.isLocked || !answer.text.empty()) return then(answer);
            // Older versions kept it among the rest. It leaves there only once it is safe.
            const std::optional<std::string> old = platform::theLocalStore().get(key);
            if (old && platform::ProtectedStore().set(key, *old)) platform::theLocalStore().remove(key);
            then({old.value_or("")});
        });
}

void setLocalData(std::string_view key, std::string_view text) {
    if (!isProtected(key)) return platform::theLocalStore().set(key, text);
    if (!platform::ProtectedStore().set(std::string(key), std::string(text)))
        throw Error("The player's profile could not be stored");
}
void setLocalData(std::string_view key, const char* text) {
    setLocalData(key, std::string_view(text));
}
void setLocalData(std::string_view key, bool value) {
    platform::theLocalStore().set(key, value);
}
void setLocalData(std::string_view key, std::int32_t value) {
    platform::theLocalStore().set(key, value);
}

void removeLocalData(std::string_view key) {
    if (isProtected(key)) platform::ProtectedStore().remove(std::string(key));
    platform::theLocalStore().remove(key);
}

}  // namespace EncryptedLocalStoreUtil
