#include "game/targets/NpcCityManager.h"

#include <algorithm>

#include "base/JsonRead.h"
#include "base/Log.h"
#include "platform/Files.h"
#include "services/ConfigurationFileService.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "state/ReadCityLayout.h"

namespace {

constexpr std::string_view name = ConfigFileNameUtil::KEY_CONFIG_FILE_NAME_NPC_CITIES;

}  // namespace

const wire::CityLayout* NpcCityManager::getNpcCityById(int id) const {
    const auto found = npcCityMap_.find(id);
    return found == npcCityMap_.end() ? nullptr : &found->second;
}

const std::vector<wire::CityLayout>& NpcCityManager::getNpcCityVersions() {
    std::vector<wire::CityLayout>& held = npcCityVersions_;
    if (!held.empty()) return held;
    const Json stored = Json::parse(EncryptedLocalStoreUtil::getLocalData(name).value_or(""), nullptr, false);
    if (!stored.is_array()) return held;  // nothing is held, or nobody knows what
    for (const auto& [id, entry] : entriesOf(stored)) {
        wire::CityLayout& city = held.emplace_back();
        city.id = id;
        city.version = jsonInt64(entry, "version");
    }
    return held;
}

void NpcCityManager::compareSaveNpcCityVersions(const std::string& answer) {
    Entries entries;
    try {
        entries = entriesOf(parseJson(answer, "The list of cities that nobody owns"));
        if (!areHeld(entries)) entries = saveNpcCitiesFile(entries);
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
        entries = storedEntries();
    }
    for (const auto& [id, entry] : entries) try {
            npcCityMap_[id] = readCityLayout(id, entry);
        } catch (const Json::exception& error) {
            log(LoggerContexts::GAME, "City " + std::to_string(id) + " is left out: " + error.what());
        }
}

NpcCityManager::Entries NpcCityManager::entriesOf(const Json& cities) {
    Entries entries;
    if (!cities.is_array()) throw Error("The cities that nobody owns are no list");
    for (const Json& city : cities)
        if (city.is_object()) entries[jsonInt(city, "id")] = city;
    return entries;
}

bool NpcCityManager::areHeld(const Entries& entries) {
    const std::vector<wire::CityLayout>& held = getNpcCityVersions();
    const auto versionOf = [&](int id) {
        const auto city = std::ranges::find(held, id, [](const wire::CityLayout& one) { return one.id; });
        return city == held.end() ? std::int64_t{-1} : *city->version;
    };
    return held.size() == entries.size() && std::ranges::all_of(entries, [&](const auto& entry) {
               return jsonInt64(entry.second, "version") == versionOf(entry.first);
           });
}

// A damaged file counts as empty, so that the next list fills it again.
NpcCityManager::Entries NpcCityManager::storedEntries() {
    if (!platform::storageFolder().has(name)) return {};
    try {
        return entriesOf(readJSONFromFile(name));
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
        return {};
    }
}

// All that are here now. Whoever changes a city gives it another version. A negative version withdraws a
// city; one that the server no longer names stays, since an old battle may have been fought there.
NpcCityManager::Entries NpcCityManager::saveNpcCitiesFile(const Entries& news) const {
    Entries stored = storedEntries();
    Json versions = Json::array(), cities = Json::array();
    for (const auto& [id, entry] : news) {
        const std::int64_t version = jsonInt64(entry, "version");
        versions.push_back({{"id", id}, {"version", version}});
        if (version < 0)
            stored.erase(id);
        else if (!stored.contains(id) || jsonInt64(stored[id], "version") != version)
            stored[id] = entry;
    }
    for (const auto& [id, entry] : stored) cities.push_back(entry);
    keepFiles({{std::string(name), cities.dump(), versions.dump()}});
    return stored;
}
