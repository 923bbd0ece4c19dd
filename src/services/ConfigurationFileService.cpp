/*
 * Keeps the game's data files on disk together with a version for each, so that a version is
 * believed only if its file can be used. The constructor checks the stored versions against the
 * files. saveConfigFiles updates the versions in memory at once and passes the files to keepFiles,
 * which gathers them for one background write. The new versions are stored after the files, so a
 * run that ends in between leaves the old version and the file is fetched again.
 */
#include "services/ConfigurationFileService.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <utility>

#include "base/JsonRead.h"
#include "base/Log.h"
#include "platform/Files.h"
#include "platform/Loop.h"
#include "services/EncryptedLocalStoreUtil.h"

using namespace ConfigFileNameUtil;

namespace {

// Text that does not begin with a number, or one too large for 32 bits, leaves version at 0, and
// so does an absent entry.
std::int32_t storedVersion(std::string_view name) {
    const std::string text = EncryptedLocalStoreUtil::getLocalData(name).value_or("");
    std::int32_t version = 0;
    std::from_chars(text.data(), text.data() + text.size(), version);
    return version;
}

// The text "[]" is valid JSON but counts as no file, because readJSONFromFile writes it as a
// placeholder for a missing one.
bool isUsable(std::string_view name) {
    const std::optional<std::string> text = platform::storageFolder().read(name);
    return text && *text != "[]" && Json::accept(*text);
}

std::int32_t readVersion(std::string_view name) {
    try {
        const std::int32_t version = storedVersion(name);
        // Version 0 already asks for the file, so reading it can be spared.
        if (version == 0 || isUsable(name)) return version;
        log(LoggerContexts::GAME, std::string(name) + " is missing or damaged and will be loaded again");
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
    }
    return 0;
}

void writeFiles(std::vector<KeptFile> files) {
    struct Outcome {
        std::map<std::string, Json> versions;
        std::vector<std::string> failures;
    };
    platform::theLoop().inBackground(
        [folder = platform::storageFolder(), files = std::move(files)] {
            Outcome outcome;
            for (const KeptFile& file : files) {
                try {
                    folder.write(file.name, file.text);
                    // Reached only if the write did not throw, so a file that failed is absent
                    // from versions and its stored version stays as it was.
                    outcome.versions[file.name] = file.version;
                } catch (const Error& error) {
                    outcome.failures.emplace_back(error.what());
                }
            }
            return outcome;
        },
        [](const Outcome& outcome) {
            for (const std::string& failure : outcome.failures) log(LoggerContexts::GAME, failure);
            EncryptedLocalStoreUtil::setLocalDataSoon(outcome.versions);
        });
}

}  // namespace

// These five names are the only keys versions_ ever gets. The keys are views, which is possible
// because the names are constants that last as long as the program.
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

void ConfigurationFileService::saveConfigFiles(const std::vector<KeptFile>& files) {
    std::vector<KeptFile> known;
    for (const KeptFile& file : files) {
        const auto version = versions_.find(file.name);
        if (version == versions_.end()) continue;
        // Counts for this run even if the disk later refuses the file; the next start goes by the
        // stored version.
        version->second = file.version.get<std::int32_t>();
        known.push_back(file);
    }
    if (!known.empty()) keepFiles(std::move(known));
}

void keepFiles(std::vector<KeptFile> files) {
    // A login brings several, one after the other.
    static std::vector<KeptFile> waiting;
    // Only the call that finds the list empty posts a write. If three calls bring one file each
    // before the loop gets to it, one write takes all three, and the emptied list lets the next
    // call post again.
    if (waiting.empty()) platform::theLoop().post([] { writeFiles(std::exchange(waiting, {})); });
    std::ranges::move(files, std::back_inserter(waiting));
}

Json readJSONFromFile(std::string_view fileName) {
    const platform::Folder folder = platform::storageFolder();
    const std::optional<std::string> text = folder.read(fileName);
    if (text) return parseJson(*text, fileName);
    try {
        folder.write(fileName, "[]");
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());  // it is as empty without the file
    }
    return Json::array();
}
