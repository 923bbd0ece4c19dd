#pragma once

#include <filesystem>
#include <stop_token>
#include <thread>
#include <vector>

#include "server/Database.h"

// Copies of a store to go back to, made while players play: one an hour, the newest three beside it.
class Copies {
public:
    Copies(Database& database, const std::filesystem::path& store);

    static std::vector<std::filesystem::path> of(const std::filesystem::path& store);  // the newest first
    static void make(Database& database, const std::filesystem::path& store, std::stop_token end = {});

private:
    std::jthread thread_;
};
