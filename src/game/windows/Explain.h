#pragma once

#include <string>

#include "context/EventBus.h"
#include "velum/DisplayObject.h"

// A small box above a part of a window, which says what that is.
void explain(EventBus& bus, const velum::DisplayObject& part, const std::string& header,
             const std::string& text);
