#pragma once

#include <cstdint>

#include "velum/DisplayObject.h"

// Multiplies a picture with a colour, whatever kind of picture it is.
void tint(velum::DisplayObject& picture, std::uint32_t color);
