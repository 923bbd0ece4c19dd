#include "server/Content.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <sstream>

#include "base/Error.h"
#include "base/JsonRead.h"
#include "data/GameDataFiles.h"
#include "state/ReadCityLayout.h"

namespace {

const std::string clientsPrefix = "Tolm-Varn-Config-File-";  // before the name of a data file

Content::File readFile(const std::filesystem::path& folder, const std::string& kind) {
    const std::filesystem::path path = folder / (kind + ".json");
    std::ifstream in(path, std::ios::binary);
    if (!in) throw Error("The data file " + path.string() + " cannot be read.");
    std::ostringstream text;
    text << in.rdbuf();

    Content::File file{clientsPrefix + kind, text.str(), 0};
    std::uint32_t hash = 2166136261u;
    for (const unsigned char byte : file.text) hash = (hash ^ byte) * 16777619u;
    file.version = static_cast<std::int32_t>(hash & 0x7FFFFFFF) | 1;  // never 0, which means "none"
    return file;
}

Json parsed(const Content::File& file) {
    return parseJson(file.text, file.name.substr(clientsPrefix.size()) + ".json");
}

Content::City readCity(const Json& entry, const Json& texts) {
    Content::City city{.plan = readCityLayout(jsonInt(entry, "id"), entry)};
    city.headquarters = *city.plan.buildings->mainBuilding->level;
    city.level = std::max(city.headquarters, 2 * city.headquarters - 3);
    const Json more = parseJson(*city.plan.cityProperties, "cityProperties");
    city.loot = static_cast<double>(jsonInt64(more, "totalAvailableLoot"));
    city.heroId = jsonInt(more, "defendingHeroId");
    city.heroLevel = jsonInt(more, "defendingHeroLevel");
    city.name = texts.value(Json::json_pointer("/ui/fakepvp/name/" + std::to_string(city.plan.id)), "");
    return city;
}

}  // namespace

Content::Content(const std::filesystem::path& folder)
    : texts_(readFile(folder, "Language")), cities_(readFile(folder, "NPC-Cities")) {
    for (const char* kind : {"Domain", "Client", "Visual", "Achievement"})
        dataFiles_.push_back(readFile(folder, kind));
    rules_.init({parsed(dataFiles_[0]), parsed(dataFiles_[1]), parsed(dataFiles_[2]), parsed(dataFiles_[3])});
    const Json texts = parsed(texts_);
    for (const Json& entry : parsed(cities_)) computerCities_.push_back(readCity(entry, texts));
    std::ranges::stable_sort(computerCities_, {}, &City::headquarters);
    // In the ranking they are a ladder, whose first rungs are an evening's battles apart.
    int rung = 0;
    for (City& city : computerCities_) city.fame = std::lround(3 * std::pow(++rung, 1.8));
    gemPacks_ = parsed(readFile(folder, "GemPacks")).get<std::map<std::string, std::int64_t>>();
    for (const Json& item : parsed(readFile(folder, "News"))) {
        wire::Announcement& announcement = news_.emplace_back();
        announcement.id = item.value("id", 0);
        announcement.assetId = item.value("assetId", "");
        announcement.color = item.value("color", "");
        announcement.scale = item.value("scale", 1.0f);
    }
}

const Content::City* Content::computerCity(std::int64_t id) const {
    const auto found =
        std::ranges::find_if(computerCities_, [=](const City& city) { return city.plan.id == id; });
    return found == computerCities_.end() ? nullptr : &*found;
}

std::vector<const Content::City*> Content::citiesFor(int headquarters, int distance) const {
    headquarters = std::max(headquarters, 2);  // the camps below are for the very first battle
    std::vector<const City*> fitting;
    for (const City& city : computerCities_)
        if (std::abs(city.headquarters - headquarters) <= distance) fitting.push_back(&city);
    return fitting;
}
