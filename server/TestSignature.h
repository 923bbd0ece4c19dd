#pragma once

#include <string>

// How a store that only developers have signs what it has sold.
std::string testSignature(const std::string& key, const std::string& text);
