/*
 * Finds the touch of an event that began on a display object, and tells whether the event
 * completes a tap on it. The touchOn variants share one search that takes the first match, so the
 * changed touch, which stands first, wins over held ones.
 */
#include "velum/Touch.h"

#include <algorithm>

#include "velum/DisplayObject.h"

namespace velum {

Point Touch::positionIn(const DisplayObject& space) const {
    return space.globalToLocal(position);
}

bool Touch::isOn(const DisplayObject& object) const {
    return target && target->isInside(object);
}

namespace {

template <class Fits>
const Touch* find(const std::vector<Touch>& touches, Fits fits) {
    const auto found = std::find_if(touches.begin(), touches.end(), fits);
    // Points into the event's own vector, so it is good only while that vector stays unchanged.
    return found == touches.end() ? nullptr : &*found;
}

}  // namespace

const Touch* TouchEvent::touchOn(const DisplayObject& object) const {
    return find(touches, [&](const Touch& t) { return t.isOn(object); });
}
const Touch* TouchEvent::touchOn(const DisplayObject& object, TouchPhase phase) const {
    return find(touches, [&](const Touch& t) { return t.phase == phase && t.isOn(object); });
}
const Touch* TouchEvent::touchOn(const DisplayObject& object, int id) const {
    return find(touches, [&](const Touch& t) { return t.id == id && t.isOn(object); });
}

bool TouchEvent::isTapOn(DisplayObject& object) const {
    // The event must hold at least one touch, for front() of an empty vector is undefined.
    const Touch& touch = first();
    if (touch.phase != TouchPhase::ended || touch.isDrag || !touch.isOn(object)) return false;
    // What gives way under the finger is smaller now: a finger at its rim has not left it.
    return touch.position == touch.start || object.hitTest(touch.positionIn(object), true);
}

}  // namespace velum
