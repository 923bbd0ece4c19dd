#pragma once

#include <filesystem>
#include <string>
#include <vector>

struct sqlite3;

// The accounts whose cities no longer make sense, which SQLite does not notice.
std::vector<std::string> brokenCities(sqlite3* store);

// Puts a damaged or missing store in order again. What can still be read stays as it is, the rest comes from
// the newest copy that has it, and the damaged file is set aside. Tells what it has done. An Error if there
// is nothing to keep, or no room.
std::string repair(const std::filesystem::path& store);
