#pragma once

#include <nlohmann/json.hpp>

#include "base/JsonForward.h"
