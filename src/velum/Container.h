#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "velum/DisplayObject.h"

namespace velum {

struct Recording;

// Shows its children, the first one at the bottom. Adding and removing tells the whole subtree before the
// call returns, and so do the mediators that come and go with it.
class Container : public DisplayObject {
public:
    Container();
    ~Container() override;

    // --- Children. One that stood elsewhere leaves its old parent first. Indexes beyond the end mean the
    // end.
    template <class T>
    std::shared_ptr<T> addChild(std::shared_ptr<T> child) {
        insert(child, numChildren());
        return child;
    }
    template <class T>
    std::shared_ptr<T> addChildAt(std::shared_ptr<T> child, int index) {
        insert(child, index);
        return child;
    }
    // Makes a child and adds it on top: `panel.add<Quad>(100, 50)`.
    template <class T, class... Args>
    std::shared_ptr<T> add(Args&&... args) {
        return addChild(std::make_shared<T>(std::forward<Args>(args)...));
    }
    // What is removed without being disposed can be added again.
    void removeChild(DisplayObject& child, bool dispose = false);
    void removeChildren(bool dispose = false);

    int numChildren() const { return static_cast<int>(children_.size()); }
    const std::vector<std::shared_ptr<DisplayObject>>& children() const { return children_; }
    DisplayObject& childAt(int index) const { return *children_.at(static_cast<std::size_t>(index)); }
    int childIndex(const DisplayObject& child) const;  // -1: none of its own
    void setChildIndex(DisplayObject& child, int index);
    bool contains(const DisplayObject& object) const { return object.isInside(*this); }

    // The first in drawing order of all that lie in it, at any depth.
    DisplayObject* find(const std::function<bool(DisplayObject&)>& fits) const;

    // Draws everything in it as it looks now, until the next flatten() or unflatten().
    void flatten();
    void unflatten();

    // Shows only what one filled polygon of its own coordinates covers. It may be concave as a pie is: every
    // point must be seen from the first. No points: no mask.
    void setMask(std::vector<Point> polygon);
    const std::vector<Point>& mask() const { return mask_; }

    // Turned about the upright line through its pivot, as a card on a thread is, and seen in perspective from
    // straight before the pivot. Only what it shows is turned, not what touches meet.
    double turn() const { return turn_; }
    void setTurn(double radians);

    DisplayObject* hitTest(Point local, bool forTouch) override;
    Rect boundsThrough(const Matrix& matrix) const override;
    void draw(Painter& painter) const override;
    void dispose() override;

private:
    void insert(std::shared_ptr<DisplayObject> child, int index);

    std::vector<std::shared_ptr<DisplayObject>> children_;
    std::vector<Point> mask_;
    double turn_ = 0;
    std::unique_ptr<Recording> recording_;
};

template <class T>
T* DisplayObject::nearest() {
    for (DisplayObject* object = this; object; object = object->parent())
        if (auto* found = dynamic_cast<T*>(object)) return found;
    return nullptr;
}

}  // namespace velum
