/*
 * Roots the tree of display objects: it tells objects when they come and go, and leads touches and
 * hovering to what lies under a point. Handlers may change the tree at any moment, so came(),
 * leaves(), resize() and touch() first copy the objects concerned into lists of shared pointers. A
 * touch finds its target when it begins and keeps it to its end; touches_ holds those still down.
 * answer_ remembers the last hit test until a touch or a new size drops it.
 */
#include "velum/Stage.h"

#include <algorithm>
#include <cmath>

#include "platform/NativeStage.h"
#include "velum/Velum.h"
#include "velum/controls/TouchClaim.h"

namespace velum {

Stage::Stage(double width, double height) : width_(width), height_(height) {
    stage_ = this;
    // The stage is on itself from the start, so came() would not announce it.
    announced_ = true;
}

Stage::~Stage() {
    // The children go first, while the stage still has all its members.
    removeChildren();
    stage_ = nullptr;
}

void Stage::setColor(std::uint32_t color) {
    color_ = color;
    looksOld_ = true;
}

namespace {

constexpr Point nowhere{-1e9, -1e9};  // a touch that ends there taps nothing

// Parents come before their children. The shared pointers keep an object alive even if a handler
// removes it.
void collect(const std::shared_ptr<DisplayObject>& object, std::vector<std::shared_ptr<DisplayObject>>& all) {
    all.push_back(object);
    if (auto* container = dynamic_cast<Container*>(object.get()))
        for (auto& child : container->children()) collect(child, all);
}

}  // namespace

void Stage::resize(double width, double height) {
    const Size before{width_, height_};
    width_ = width;
    height_ = height;
    looksOld_ = true;
    answer_.reset();
    std::vector<std::shared_ptr<DisplayObject>> all;
    for (const auto& child : children()) collect(child, all);
    for (const auto& object : all)
        if (object->stage_ == this) object->onStageResized(before);
}

// Both walk over the subtree as it was at the start. Handlers may add to it and take from it: what comes in
// the meantime is told by a call of its own, and what has gone is left out.
void Stage::came(DisplayObject& top) {
    std::vector<std::shared_ptr<DisplayObject>> all;
    collect(top.shared_from_this(), all);
    // Set for the whole subtree before the first handler runs, so that each handler finds its
    // relatives on the stage too.
    for (auto& object : all) object->stage_ = this;
    for (auto& object : all) {
        // Leaves out what a handler has removed or a nested call has already announced.
        if (object->stage_ != this || object->announced_) continue;
        object->announced_ = true;
        object->onAddedToStage();
        // Checked again after each callback, since leaves() clears announced_ if the handler took
        // the object away.
        if (object->announced_ && object->signals_) object->signals_->addedToStage();
        if (!object->announced_) continue;
        if (auto* view = dynamic_cast<View*>(object.get())) viewCame(*view);
    }
}

void Stage::leaves(DisplayObject& top) {
    std::vector<std::shared_ptr<DisplayObject>> all;
    collect(top.shared_from_this(), all);
    for (auto& object : all) {
        if (!object->announced_) continue;
        // Cleared before the callbacks, so a nested removal does not tell the object twice. stage_
        // stays set until all farewells are over.
        object->announced_ = false;
        if (auto* view = dynamic_cast<View*>(object.get())) viewLeaves(*view);
        object->onRemovedFromStage();
        if (object->signals_) object->signals_->removedFromStage();
        if (object == hovered_.lock()) hovered_.reset();  // it may come back under the mouse
    }
    // Anew, for what the farewells have added.
    all.clear();
    collect(top.shared_from_this(), all);
    for (auto& object : all) object->stage_ = nullptr;
}

void Stage::setTouchable(bool touchable) {
    Container::setTouchable(touchable);
    if (touchable) return;
    // Touches already down keep their targets but go on as drags, as touch() carries the flag
    // over.
    for (Touch& held : touches_) held.isDrag = true;
}

DisplayObject* Stage::hitTest(Point local, bool forTouch) {
    if (forTouch && (!isVisible() || !isTouchable())) return nullptr;
    DisplayObject* hit = Container::hitTest(local, forTouch);
    // Where no child is hit, the stage itself is, even outside its width and height.
    return hit ? hit : this;
}

DisplayObject* Stage::touchTarget(Point position) {
    // Asking again for the same point costs no second search. The weak pointer yields null once
    // the object is gone.
    if (!answer_ || answer_->position != position) {
        DisplayObject* hit = hitTest(position, true);
        answer_ = {position, hit ? hit->weak_from_this() : std::weak_ptr<DisplayObject>{}};
    }
    return answer_->target.lock().get();
}

void Stage::touch(int id, TouchPhase phase, Point position) {
    const auto known = std::find_if(touches_.begin(), touches_.end(), [&](auto& t) { return t.id == id; });
    Touch touch{id, phase, position, position, position, nullptr};
    if (phase == TouchPhase::began) {
        if (known != touches_.end()) touches_.erase(known);
        // The remembered answer may date from before the stage stopped being touchable, hence the
        // second check.
        if (DisplayObject* target = touchTarget(position); target && isTouchable())
            touch.target = target->shared_from_this();
        answer_.reset();
    } else {
        answer_.reset();
        // A move or an end without a known beginning is ignored.
        if (known == touches_.end()) return;
        touch.target = known->target;
        touch.previous = known->position;
        touch.start = known->start;
        const Point way = position - touch.start;
        // Once a drag, always a drag, even back at the start. The longer axis counts: a way of (3,
        // −8) at factor 2 makes 16.
        touch.isDrag = known->isDrag || TouchClaim::isTaken(id) ||
                       std::max(std::abs(way.x), std::abs(way.y)) * contentScaleFactor() > slipOfATap;
        touches_.erase(known);
    }
    // Nobody taps what has gone from under the finger.
    if (phase == TouchPhase::ended && touch.target && !touch.target->stage())
        touch.position = nowhere, touch.isDrag = true;

    TouchEvent event;
    // The touch that changed comes first; the others follow as unchanged.
    event.touches.push_back(touch);
    for (const Touch& held : touches_) {
        event.touches.push_back(held);
        event.touches.back().phase = TouchPhase::unchanged;
    }
    // Stored before any handler runs, so that a nested call finds the list up to date.
    if (phase != TouchPhase::ended) touches_.push_back(touch);

    // Up through the ancestors as they are now: a handler may take the target away.
    std::vector<std::shared_ptr<DisplayObject>> road;
    for (DisplayObject* object = touch.target.get(); object; object = object->parent())
        road.push_back(object->shared_from_this());
    for (auto& object : road) {
        object->onTouch(event);
        if (object->signals_) object->signals_->touched(event);
    }
}

void Stage::hover(Point position) {
    // Hovering pauses while any touch is down, even one without a target.
    if (!touches_.empty()) return;
    DisplayObject* target = touchTarget(position);
    const std::shared_ptr<DisplayObject> before = hovered_.lock();
    if (before.get() == target) return;
    // Stored before the callbacks, so a nested hover() compares with the new target.
    hovered_ = target ? target->weak_from_this() : std::weak_ptr<DisplayObject>{};
    if (before) before->onHover(false);
    if (target) target->onHover(true);
}

// Each pass takes one touch off the list. Ending at nowhere is a way far beyond slipOfATap, so it
// counts as a drag.
void Stage::endAllTouches() {
    while (!touches_.empty()) touch(touches_.front().id, TouchPhase::ended, nowhere);
}

}  // namespace velum
