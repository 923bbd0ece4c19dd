#pragma once

#include <cstdlib>
#include <filesystem>

#include "base/Error.h"

// For what a test writes. It goes when the test ends.
class Folder {
public:
    Folder() {
        std::string name = (std::filesystem::temp_directory_path() / "varn-server-XXXXXX").string();
        if (!mkdtemp(name.data())) throw Error("there is no folder for the test");
        path = name;
    }
    ~Folder() { std::filesystem::remove_all(path); }
    std::filesystem::path path;
};
