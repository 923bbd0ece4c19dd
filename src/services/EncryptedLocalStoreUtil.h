#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/LocalStore.h"

// The names of all that the game keeps between runs. Those of data files are also the files' names.
namespace ConfigFileNameUtil {
inline constexpr std::string_view KEY_USER_PROFILE = "Tolm-Varn-User-Profile";
inline constexpr std::string_view KEY_PROFILE_PLACES = "Tolm-Varn-Profile-Places";
inline constexpr std::string_view KEY_CONFIG_FILE_NAME_DOMAIN = "Tolm-Varn-Config-File-Domain";
inline constexpr std::string_view KEY_CONFIG_FILE_NAME_CLIENT = "Tolm-Varn-Config-File-Client";
inline constexpr std::string_view KEY_CONFIG_FILE_NAME_LANGUAGE = "Tolm-Varn-Config-File-Language";
inline constexpr std::string_view KEY_CONFIG_FILE_NAME_NPC_CITIES = "Tolm-Varn-Config-File-NPC-Cities";
inline constexpr std::string_view KEY_CONFIG_FILE_NAME_VISUAL = "Tolm-Varn-Config-File-Visual";
inline constexpr std::string_view KEY_CONFIG_FILE_NAME_ACHIEVEMENT = "Tolm-Varn-Config-File-Achievement";
inline constexpr std::string_view KEY_DUMMY_TRACKING_ID = "Tolm-Varn-Dummy-Tracking-Id";
inline constexpr std::string_view KEY_DEVICE_ID = "Tolm-Varn-Device-Id";
inline constexpr std::string_view KEY_LAST_SEEN_BATTLE_REPORT_ID = "Tolm-Varn-Last-Seen-Battle-Report-Id";
inline constexpr std::string_view KEY_LAST_TOLD_RAID_ID = "Tolm-Varn-Last-Told-Raid-Id";
inline constexpr std::string_view KEY_LAST_SEEN_ANNOUNCEMENT_ID = "Tolm-Varn-Last-Seen-Announcement-Id";
inline constexpr std::string_view KEY_MUSIC_ENABLED = "Tolm-Varn-Music-Enabled";
inline constexpr std::string_view KEY_SUPPORT_DRAFT = "Tolm-Varn-Support-Draft";

// Three letters that stand for a key in a battle's record of versions; "unknown" for a key without any.
std::string_view getShortNameForFile(std::string_view key);
}  // namespace ConfigFileNameUtil

// What the game remembers from one start to the next. A disk that cannot be read or written keeps nobody from
// playing: it remembers nothing, and the log says why. The player's profile, which is the key to the account,
// lies where no other program can read it: what has a key that begins with KEY_USER_PROFILE.
namespace EncryptedLocalStoreUtil {

// As text: a stored true reads "true". Nothing if it is absent or empty.
std::optional<std::string> getLocalData(std::string_view key);  // not the profile
using Protected = platform::ProtectedStore::Answer;
void getProtectedData(std::string_view key, const Owner& owner, std::function<void(const Protected&)> then);
// Which profile is for whom. Without it the profiles are worth little, so it lies beside them.
std::string getProfilePlaces();
bool setProfilePlaces(const std::string& text);
// False if it is not on the disk.
bool setLocalData(std::string_view key, const Json& value);
bool setLocalData(const std::map<std::string, Json>& news);  // in one go; not the profile
void removeLocalData(std::string_view key);
// For what nobody has to be sure of: it reaches the disk a moment later, and the next frame does not wait.
void setLocalDataSoon(const std::map<std::string, Json>& news);  // not the profile

}  // namespace EncryptedLocalStoreUtil
