#pragma once

#include <fstream>
#include <string>

#include "SourceFolder.h"
#include "data/DomainInfo.h"
#include "data/GameDataFiles.h"

// The rules that the game is played by.
inline GameDataFiles gameContent() {
    const auto file = [](const std::string& name) {
        std::ifstream stream(sourceFolder() + "/content/" + name + ".json");
        return Json::parse(stream);
    };
    return {file("Domain"), file("Client"), file("Visual"), file("Achievement")};
}
