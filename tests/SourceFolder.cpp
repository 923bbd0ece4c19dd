#include "SourceFolder.h"

const std::string& sourceFolder() {
    static const std::string folder = VARN_SOURCE_DIR;
    return folder;
}
