#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Geometry.h"

namespace velum {

class DisplayObject;

enum class TouchPhase { began, moved, ended, unchanged };

// A finger, or the mouse while its button is held. It belongs to what lay under it when it began, wherever it
// goes.
struct Touch {
    int id = 0;
    TouchPhase phase = TouchPhase::began;
    Point position;  // on the stage, in units
    Point previous;
    Point start;
    std::shared_ptr<DisplayObject> target;
    bool isDrag = false;  // it has gone further than the finger of a tap, or scrolls a list

    Point positionIn(const DisplayObject& space) const;
    bool isOn(const DisplayObject& object) const;  // or on a descendant
};

// One change of one touch, which stands first. The others that are held follow as `unchanged`.
class TouchEvent {
public:
    std::vector<Touch> touches;

    const Touch& first() const { return touches.front(); }
    // Touches that began on the object or a descendant of it. None if there is none.
    const Touch* touchOn(const DisplayObject& object) const;
    const Touch* touchOn(const DisplayObject& object, TouchPhase phase) const;
    const Touch* touchOn(const DisplayObject& object, int id) const;
    // The touch that has changed is a tap on the object: it began there, has ended there, and was no drag.
    bool isTapOn(DisplayObject& object) const;
};

}  // namespace velum
