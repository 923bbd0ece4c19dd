/*
 * Reads the files of the content folder and builds the game's rules from them for the tests. all()
 * and rules() do their work at the first call and hand out the same constant object afterwards, so
 * that tests share it.
 */
#pragma once

#include <filesystem>
#include <fstream>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

#include "SourceFolder.h"
#include "base/Logger.h"
#include "data/GameContent.h"

// The files of content/ as they are handed to players.
namespace game_files {

inline const std::filesystem::path project = sourceFolder();
// Built from project, so it has to stay below it.
inline const std::filesystem::path folder = project / "content";

inline std::string textOf(const std::filesystem::path& path) {
    // Binary mode keeps the bytes as they are. A file that does not open yields an empty string
    // here, not an error.
    std::ifstream in(path, std::ios::binary);
    std::ostringstream text;
    text << in.rdbuf();
    return text.str();
}
inline Json read(const std::string& name) {
    return Json::parse(textOf(folder / (name + ".json")));
}

inline const GameDataFiles& all() {
    static const GameDataFiles files = gameContent();
    return files;
}
inline const DomainInfo& rules() {
    static const std::unique_ptr<const DomainInfo> rules = [] {
        auto made = std::make_unique<DomainInfo>();
        made->init(all());
        return made;
    }();
    return *rules;
}

// Collects what the game logs while it exists.
class LogLines {
public:
    LogLines() {
        theLogger().reset();
        theLogger().enableContext(LoggerContexts::GAME);
        theLogger().addTarget(target_);
    }
    ~LogLines() { theLogger().reset(); }
    const std::vector<std::string>& lines() const { return target_->lines; }

private:
    struct Target : LoggerTarget {
        std::vector<std::string> lines;
        void write(std::string_view line, const Json*, bool) override { lines.emplace_back(line); }
    };
    // Exists before the constructor's body runs, which hands it to the logger.
    std::shared_ptr<Target> target_ = std::make_shared<Target>();
};

}  // namespace game_files
