#pragma once

#include <nlohmann/json_fwd.hpp>

// For headers that only hand JSON on: reading the whole library takes the compiler longer than most files.
using Json = nlohmann::json;
