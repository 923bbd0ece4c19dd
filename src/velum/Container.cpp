/*
 * Keeps an ordered list of children and passes drawing, hit tests and bounds on to them. The
 * container owns its children, while they point back with a plain pointer, so the list and
 * `parent_` must change together. The stage hears of a child after it has been put in and before
 * it is taken out. Code that runs on such news may change the tree, so objects are held and
 * indexes looked up again around those calls.
 */
#include "velum/Container.h"

#include <algorithm>

#include "base/Error.h"
#include "velum/Painter.h"
#include "velum/Stage.h"

namespace velum {

Container::Container() = default;

Container::~Container() {
    // Someone else may still hold a child, which must not point to a parent that is gone.
    for (auto& child : children_) child->parent_ = nullptr;
}

void Container::insert(std::shared_ptr<DisplayObject> child, int index) {
    if (isInside(*child)) throw Error("an object cannot stand inside itself");
    if (child->parent_ == this) {
        setChildIndex(*child, index);
        return;
    }
    child->removeFromParent();

    // Clamped only now, since leaving the old parent may have run handlers that changed the number
    // of children here.
    index = std::clamp(index, 0, numChildren());
    children_.insert(children_.begin() + index, child);
    child->parent_ = this;
    changed();
    if (stage()) stage()->came(*child);
}

void Container::removeChild(DisplayObject& child, bool dispose) {
    if (child.parent_ != this) return;
    const std::shared_ptr<DisplayObject> held = child.shared_from_this();
    // Handlers may drop the last reference to this container. lock() gives null where no shared
    // pointer owns it, while shared_from_this() would throw.
    const std::shared_ptr<DisplayObject> self = weak_from_this().lock();
    if (stage()) stage()->leaves(child);
    // The farewell may have removed it, or moved its neighbours.
    if (const int index = childIndex(child); index >= 0) {
        children_.erase(children_.begin() + index);
        child.parent_ = nullptr;
        changed();
    }
    if (dispose) child.dispose();
}

void Container::removeChildren(bool dispose) {
    const std::shared_ptr<DisplayObject> self = weak_from_this().lock();
    while (!children_.empty()) removeChild(*children_.back(), dispose);
}

int Container::childIndex(const DisplayObject& child) const {
    if (child.parent_ != this) return -1;
    // From the top, where most coming and going is.
    int index = numChildren() - 1;
    while (index >= 0 && children_[static_cast<std::size_t>(index)].get() != &child) --index;
    return index;
}

void Container::setChildIndex(DisplayObject& child, int index) {
    const int old = childIndex(child);
    if (old < 0) return;
    index = std::clamp(index, 0, numChildren() - 1);
    const auto from = children_.begin() + old, to = children_.begin() + index;
    // Only the objects between the two places shift, by one. From A B C D, moving 0 to 2 gives B C
    // A D, and moving 3 to 1 gives A D B C.
    if (from < to) std::rotate(from, from + 1, to + 1);
    if (to < from) std::rotate(to, from, from + 1);
    changed();
}

DisplayObject* Container::find(const std::function<bool(DisplayObject&)>& fits) const {
    for (auto& child : children_) {
        if (fits(*child)) return child.get();
        if (auto* container = dynamic_cast<Container*>(child.get()))
            if (DisplayObject* found = container->find(fits)) return found;
    }
    return nullptr;
}

void Container::flatten() {
    // draw() replays a recording as long as there is one, so the old one must go before the
    // children are recorded anew.
    recording_.reset();
    recording_ = Painter::record(*this);
    changed();
}

void Container::unflatten() {
    recording_.reset();
    changed();
}

void Container::setMask(std::vector<Point> polygon) {
    mask_ = std::move(polygon);
    changed();
}

void Container::setTurn(double radians) {
    turn_ = radians;
    changed();
}

DisplayObject* Container::hitTest(Point local, bool forTouch) {
    if (forTouch && (!isVisible() || !isTouchable())) return nullptr;
    if (clipRect() && !clipRect()->contains(local)) return nullptr;
    // By index: a child's own hit test may change the children.
    for (int i = numChildren() - 1; i >= 0; --i) {
        if (i >= numChildren()) continue;
        const std::shared_ptr<DisplayObject> child = children_[static_cast<std::size_t>(i)];
        // A scale of 0 also leaves the matrix without an inverse for the next line.
        if (child->scaleX() == 0 || child->scaleY() == 0) continue;  // it has no place that could be hit
        if (DisplayObject* hit = child->hitTest(child->matrix().inverse().apply(local), forTouch)) return hit;
    }
    return nullptr;
}

Rect Container::boundsThrough(const Matrix& matrix) const {
    if (children_.empty()) {
        const Point origin = matrix.apply({});
        return {origin.x, origin.y, 0, 0};
    }
    std::optional<Rect> all;
    for (auto& child : children_) {
        // The child's matrix comes first, then the way on from here. The child's clip takes the
        // same way before it cuts the bounds; the container's own clip is left to whoever asks.
        Matrix there = child->matrix();
        there.concat(matrix);
        Rect bounds = child->boundsThrough(there);
        if (child->clipRect()) bounds = bounds.intersection(there.bounds(*child->clipRect()));
        all = all ? all->unionWith(bounds) : bounds;
    }
    return *all;
}

void Container::draw(Painter& painter) const {
    if (!mask_.empty()) painter.mask(mask_);
    if (turn_ != 0) painter.turn({pivotX(), pivotY()}, turn_);
    if (recording_)
        painter.replay(*recording_);
    else
        for (auto& child : children_) painter.child(*child);
}

void Container::dispose() {
    // The children go first, while this container still has its own handlers and filter.
    removeChildren(true);
    recording_.reset();
    DisplayObject::dispose();
}

}  // namespace velum
