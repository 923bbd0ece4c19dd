#include "server/Content.h"

#include <fstream>
#include <sstream>

#include "base/Error.h"
#include "base/JsonRead.h"
#include "data/GameDataFiles.h"

namespace {

Content::File readFile(const std::filesystem::path& folder, const std::string& kind) {
    const std::filesystem::path path = folder / (kind + ".json");
    std::ifstream in(path, std::ios::binary);
    if (!in) throw Error("The data file " + path.string() + " cannot be read.");
    std::ostringstream text;
    text << in.rdbuf();

    Content::File file{"Tolm-Varn-Config-File-" + kind, text.str(), 0};
    std::uint32_t hash = 2166136261u;
    for (const unsigned char byte : file.text) hash = (hash ^ byte) * 16777619u;
    file.version = static_cast<std::int32_t>(hash & 0x7FFFFFFF) | 1;  // never 0, which means "none"
    return file;
}

Json parsed(const Content::File& file) {
    return parseJson(file.text, file.name);
}

}  // namespace

Content::Content(const std::filesystem::path& folder)
    : texts_(readFile(folder, "Language")), cities_(readFile(folder, "NPC-Cities")) {
    for (const char* kind : {"Domain", "Client", "Visual", "Achievement"})
        dataFiles_.push_back(readFile(folder, kind));
    rules_.init({parsed(dataFiles_[0]), parsed(dataFiles_[1]), parsed(dataFiles_[2]), parsed(dataFiles_[3])});
    for (const Json& item : parsed(readFile(folder, "News"))) {
        wire::Announcement& announcement = news_.emplace_back();
        announcement.id = item.value("id", 0);
        announcement.assetId = item.value("assetId", "");
        announcement.color = item.value("color", "");
        announcement.scale = item.value("scale", 1.0f);
    }
}
