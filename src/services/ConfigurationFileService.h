#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"

// A file of the game's own folder, and what is remembered of it under the same name.
struct KeptFile {
    std::string name, text;
    Json version;
};
// Writes them while the game goes on, and then all versions at once: they are worth only as much as the
// files. What the disk refuses is logged, and keeps its old version.
void keepFiles(std::vector<KeptFile> files);

// The game's data files, as the login hands them out, and their versions. A version is worth only as much as
// its file: one that is missing or damaged counts as version 0, so that the next login brings it again.
class ConfigurationFileService {
public:
    ConfigurationFileService();

    struct FileVersion {
        std::string name;
        std::int32_t version;
    };
    // Of the four files of rules; the texts have a version of their own.
    std::vector<FileVersion> getConfigFileVersions(bool shortName = false) const;
    // 0 for what is no data file.
    std::int32_t versionOf(std::string_view name) const;

    // Takes over files that came with the login, and keeps them for the next one. What has the name of no
    // data file is left out.
    void saveConfigFiles(const std::vector<KeptFile>& files);

private:
    std::map<std::string_view, std::int32_t> versions_;
};

// A file of the game's own folder. One that is missing is made, holding an empty list; one that is no JSON
// throws.
Json readJSONFromFile(std::string_view fileName);
