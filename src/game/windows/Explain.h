#pragma once

#include <string>

#include "context/EventBus.h"
#include "velum/DisplayObject.h"

// A small box above a part of a window, which says what that is.
void explain(EventBus& bus, const velum::DisplayObject& part, const std::string& header,
             const std::string& text);

// The same whenever the part is tapped, unless that was a button on it. The texts are `key` + ".header" and
// ".desc".
Connection explainOnTap(EventBus& bus, velum::DisplayObject& part, const std::string& key);
