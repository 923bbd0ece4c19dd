#include "services/ConfigurationFileService.h"

#include <charconv>

#include "base/JsonRead.h"
#include "base/Log.h"
#include "platform/Files.h"
#include "services/EncryptedLocalStoreUtil.h"

using namespace ConfigFileNameUtil;

namespace {

std::int32_t storedVersion(std::string_view name) {
    const std::string text = EncryptedLocalStoreUtil::getLocalData(name).value_or("");
    std::int32_t version = 0;
    std::from_chars(text.data(), text.data() + text.size(), version);
    return version;
}

bool isUsable(std::string_view name) {
    const std::optional<std::string> text = platform::storageFolder().read(name);
    return text && *text != "[]" && Json::accept(*text);
}

std::int32_t readVersion(std::string_view name) {
    try {
        const std::int32_t version = storedVersion(name);
        if (version == 0 || isUsable(name)) return version;
        log(LoggerContexts::GAME, std::string(name) + " is missing or damaged and will be loaded again");
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
    }
    return 0;
}

}  // namespace

ConfigurationFileService::ConfigurationFileService() {
    for (const std::string_view name :
         {KEY_CONFIG_FILE_NAME_DOMAIN, KEY_CONFIG_FILE_NAME_CLIENT, KEY_CONFIG_FILE_NAME_LANGUAGE,
          KEY_CONFIG_FILE_NAME_VISUAL, KEY_CONFIG_FILE_NAME_ACHIEVEMENT})
        versions_[name] = readVersion(name);
}

std::vector<ConfigurationFileService::FileVersion> ConfigurationFileService::getConfigFileVersions(
    bool shortName) const {
    std::vector<FileVersion> files;
    for (const auto& [name, version] : versions_)
        if (name != KEY_CONFIG_FILE_NAME_LANGUAGE)
            files.push_back({std::string(shortName ? getShortNameForFile(name) : name), version});
    return files;
}

std::int32_t ConfigurationFileService::versionOf(std::string_view name) const {
    const auto found = versions_.find(name);
    return found == versions_.end() ? 0 : found->second;
}

void ConfigurationFileService::saveConfigFile(std::string_view name, std::string_view text,
                                              std::int32_t version) {
    const auto known = versions_.find(name);
    if (known == versions_.end()) return;
    platform::storageFolder().write(name, text);
    EncryptedLocalStoreUtil::setLocalData(name, version);
    known->second = version;
}

Json readJSONFromFile(std::string_view fileName) {
    const platform::Folder folder = platform::storageFolder();
    const std::optional<std::string> text = folder.read(fileName);
    if (text) return parseJson(*text, fileName);
    folder.write(fileName, "[]");
    return Json::array();
}
