#pragma once

#include <string>

#include "context/EventBus.h"
#include "velum/DisplayObject.h"

// A small box above a part of a window, which says what that is. It points at the middle of a slot, and at
// the left end of a row.
enum class PointAt { middle, leftEnd };
void explain(EventBus& bus, const velum::DisplayObject& part, const std::string& header,
             const std::string& text, PointAt place = PointAt::middle);

// The same for a row whenever it is tapped, unless that was a button on it. The texts are `key` + ".header"
// and
// ".desc".
Connection explainOnTap(EventBus& bus, velum::DisplayObject& row, const std::string& key);
