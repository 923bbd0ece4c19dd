#pragma once
#include <string>

// Where the project lies. A function in a file of its own, so that a compiler's cache serves every copy of
// the tree.
const std::string& sourceFolder();
