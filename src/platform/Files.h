#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/ByteBuffer.h"

namespace platform {

// Private files of the game, by plain names without any path. Errors of the disk are thrown as Error.
class Folder {
public:
    explicit Folder(std::filesystem::path path) : path_(std::move(path)) {}

    const std::filesystem::path& path() const { return path_; }
    bool has(std::string_view name) const;
    // Nothing if there is no such file.
    std::optional<std::string> read(std::string_view name) const;
    // The whole new text or, if anything goes wrong, the whole old one.
    void write(std::string_view name, std::string_view text, bool onlyForOwner = false) const;
    // Gives the text as it is, empty if there is none, for the new one. Nobody else writes meanwhile: another
    // game may share the folder.
    void change(std::string_view name, const std::function<std::string(const std::string&)>& changed,
                bool onlyForOwner = false) const;
    void remove(std::string_view name) const;

private:
    std::filesystem::path fileFor(std::string_view name) const;
    std::filesystem::path path_;
};

// Made when they are missing. Files of the game and the stores of LocalStore.h do not share a folder, and so
// may share a name.
Folder storageFolder();
Folder settingsFolder();
// What only one game at a time may do with these settings. It ends with the last copy of the answer, or with
// the program. Nothing as long as another game has it; a disk that knows no locks lets everybody pass.
std::shared_ptr<void> takeTurn(std::string_view name);
// All that the game keeps goes below this folder from now on, what it protects included. For --data-dir, and
// for tests.
void keepFilesIn(const std::filesystem::path& folder);
bool filesAreKeptElsewhere();
// What this program and those that it starts tell of themselves goes into a file from now on. Gives its path,
// or none if there can be no such file. That of the last time is kept beside it.
std::filesystem::path writeLogToFile();

// What came with the game: atlases, "sounds/", "builtin/". Read only.
const std::filesystem::path& installFolder();
Bytes readInstalled(const std::filesystem::path& relative);  // throws if it is missing

// A value that is set from outside: VARN_<NAME> in the environment, else an entry of "settings.json" in the
// settings folder.
std::string setting(std::string_view name, std::string_view otherwise = "");

}  // namespace platform
