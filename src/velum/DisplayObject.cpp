/*
 * Holds the place, looks and relatives that all shown objects have in common. Setters store a
 * value and call changed(), which marks the stage as out of date; those that affect the place go
 * through moved(), which also makes matrix() compute afresh when next asked. Bounds, hit tests and
 * conversions between spaces all build on that matrix.
 */
#include "velum/DisplayObject.h"

#include <algorithm>
#include <cmath>

#include "velum/Container.h"
#include "velum/Stage.h"
#include "velum/Touch.h"

namespace velum {

DisplayObject::~DisplayObject() = default;

void DisplayObject::changed() {
    if (stage_) stage_->looksOld_ = true;
}

void DisplayObject::moved() {
    matrixIsOld_ = true;
    changed();
}

void DisplayObject::setX(double x) {
    // Writing the same place again, as a layout may do often, costs neither a new matrix nor a
    // redraw.
    if (x_ == x) return;
    x_ = x;
    moved();
}
void DisplayObject::setY(double y) {
    if (y_ == y) return;
    y_ = y;
    moved();
}
void DisplayObject::setScaleX(double scale) {
    scaleX_ = scale;
    moved();
}
void DisplayObject::setScaleY(double scale) {
    scaleY_ = scale;
    moved();
}
void DisplayObject::setRotation(double radians) {
    rotation_ = radians;
    moved();
}
void DisplayObject::setPivotX(double x) {
    pivotX_ = x;
    moved();
}
void DisplayObject::setPivotY(double y) {
    pivotY_ = y;
    moved();
}

void DisplayObject::setWidth(double width) {
    // Measured at scale 1, so that the old scale does not count: an unrotated object 50 wide, set
    // to 100, gets the scale 2. One without width stays at 1, which avoids a division by zero.
    setScaleX(1);
    if (const double natural = this->width(); natural > 0) setScaleX(width / natural);
}
void DisplayObject::setHeight(double height) {
    setScaleY(1);
    if (const double natural = this->height(); natural > 0) setScaleY(height / natural);
}

void DisplayObject::setAlpha(double alpha) {
    alpha_ = std::clamp(alpha, 0.0, 1.0);
    changed();
}
void DisplayObject::setVisible(bool visible) {
    visible_ = visible;
    changed();
}
void DisplayObject::setTouchable(bool touchable) {
    touchable_ = touchable;
}

void DisplayObject::setFilter(std::shared_ptr<ColorMatrixFilter> filter) {
    filter_ = std::move(filter);
    changed();
}
void DisplayObject::setClipRect(std::optional<Rect> rect) {
    clipRect_ = rect;
    changed();
}

void DisplayObject::removeFromParent(bool dispose) {
    // The parent takes part in disposal because it has to say farewell and unlink the object
    // first.
    if (parent_)
        parent_->removeChild(*this, dispose);
    else if (dispose)
        this->dispose();
}

bool DisplayObject::isInside(const DisplayObject& ancestor) const {
    const DisplayObject* object = this;
    while (object && object != &ancestor) object = object->parent_;
    return object != nullptr;
}

const Matrix& DisplayObject::matrix() const {
    if (!matrixIsOld_) return matrix_;
    matrixIsOld_ = false;
    // Scales about the pivot, then turns, then moves. With pivot 10, scale 2 and x 100 the own
    // point 10 lands on 100 and 15 on 110.
    matrix_ = {scaleX_, 0, 0, scaleY_, -pivotX_ * scaleX_, -pivotY_ * scaleY_};
    if (rotation_ != 0) matrix_.rotate(rotation_);
    matrix_.translate(x_, y_);
    return matrix_;
}

Matrix DisplayObject::transformation(const DisplayObject* space) const {
    Matrix result;
    // Goes from the inside out, each matrix applied after those below it. The matrix of `space`
    // itself is left out; without a space, that of the topmost ancestor is included.
    for (const DisplayObject* object = this; object && object != space; object = object->parent_)
        result.concat(object->matrix());
    return result;
}

Rect DisplayObject::boundsIn(const DisplayObject* space, bool inParent) const {
    const Matrix there = inParent ? matrix() : transformation(space);
    const Rect bounds = boundsThrough(there);
    return clipRect_ ? bounds.intersection(there.bounds(*clipRect_)) : bounds;
}

DisplayObject::Signals& DisplayObject::signals() {
    if (!signals_) signals_ = std::make_unique<Signals>();
    return *signals_;
}

DisplayObject* DisplayObject::hitTest(Point local, bool forTouch) {
    if (forTouch && (!visible_ || !touchable_)) return nullptr;
    if (clipRect_ && !clipRect_->contains(local)) return nullptr;
    return boundsThrough({}).contains(local) ? this : nullptr;
}

void DisplayObject::dispose() {
    disposed_ = true;
    // Handlers are freed here, but signals() would make a new, empty set if asked again.
    signals_.reset();
    setFilter(nullptr);
}

}  // namespace velum
