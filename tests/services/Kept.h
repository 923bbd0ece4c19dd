#pragma once

#include <filesystem>
#include <fstream>
#include <string>

#include "platform/Driven.h"
#include "platform/Files.h"

// Files are written beside the loop. Turns it until they are on the disk, or the disk has refused them.
inline void awaitDisk() {
    platform::theLoop().turn();
    turnUntil([] { return platform::theLoop().awaited() == 0; });
}

// Gives the game an empty folder of its own to keep things in, for one test.
class Kept {
public:
    Kept() { platform::keepFilesIn(folder); }
    ~Kept() {
        awaitDisk();
        platform::keepFilesIn({});
        std::filesystem::remove_all(folder);
    }
    void write(const std::filesystem::path& file, const std::string& text) const {
        std::filesystem::create_directories((folder / file).parent_path());
        std::ofstream(folder / file) << text;
    }

    const std::filesystem::path folder = [] {
        std::string name = (std::filesystem::temp_directory_path() / "varn-kept-XXXXXX").string();
        return std::filesystem::path(mkdtemp(name.data()));
    }();
};
