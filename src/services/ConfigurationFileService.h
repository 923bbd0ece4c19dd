#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"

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

    // Keeps a file that came with the login. What has the name of no data file is not kept.
    void saveConfigFile(std::string_view name, std::string_view text, std::int32_t version);

private:
    std::map<std::string_view, std::int32_t> versions_;
};

// A file of the game's own folder. One that is missing is made, holding an empty list; one that is no JSON
// throws.
Json readJSONFromFile(std::string_view fileName);
