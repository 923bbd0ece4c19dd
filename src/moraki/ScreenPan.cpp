/*
 * Moves the camera in three ways: a push that dies away, a check after a drag or pinch that sends
 * the view back from the canvas edge or lets it coast, and a walk to given points. The second
 * drives the first: it turns gestures into velocities and checks again when a coast has ended.
 */
#include "moraki/ScreenPan.h"

#include <cmath>

#include "base/Numbers.h"
#include "moraki/BaseInteract.h"
#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"
#include "moraki/Viewport.h"

// --- VelocityScreenPan

void VelocityScreenPan::bind() {
    root_ = &GameRoot::of(*owner());
    viewport_ = root_->viewport;
}

void VelocityScreenPan::config() {
    startEnabled = false;
    Behavior::config();
}

void VelocityScreenPan::addPanCommand(double velocityX, double velocityY) {
    velocity_ = Point{velocityX, velocityY} * (1 / viewport_->scale());
    elapsed_ = 0;
    enable();
}

void VelocityScreenPan::reset() {
    // Listeners go first, so that they do not hear of this stop.
    panningFinished.removeAll();
    disable();
}

void VelocityScreenPan::stop() {
    Behavior::stop();
    elapsed_ = 0;
    panningFinished.dispatch();
}

void VelocityScreenPan::update() {
    const double seconds = root_->sync().precise / 60;
    elapsed_ += seconds;
    // Halves every tenth of a second: a velocity of 1024 is down to 1 after one second, where the
    // pan ends.
    const Point now = velocity_ * std::exp2(-10 * elapsed_);
    if (std::abs(now.x) <= 1 && std::abs(now.y) <= 1) disable();
    viewport_->moveTo(viewport_->rect().x + now.x * seconds, viewport_->rect().y + now.y * seconds);
}

// --- ElasticViewport

void ElasticViewport::bind() {
    const auto* root = &GameRoot::of(*owner());
    viewport_ = root->viewport;
    interact_ = root->userInteract;
    velocityPan_ = root->velocityScreenPanning;
}

void ElasticViewport::config() {
    // A second call would add the listener again.
    if (initialized) return;
    viewport_->canvasRectChanged.add(this, &ElasticViewport::measure);
    measure();
    Attribute::config();
}

void ElasticViewport::measure() {
    const Rect& canvas = viewport_->bounds();
    left_ = canvas.x + PAN_BOUND;
    right_ = canvas.right() - PAN_BOUND;
    top_ = canvas.y + PAN_BOUND;
    bottom_ = canvas.bottom() - PAN_BOUND;
}

void ElasticViewport::start() {
    interact_->mouseUp.add(this, &ElasticViewport::mouseUp);
    interact_->panGestureEnd.add(this, &ElasticViewport::panEnded);
    interact_->pinchGestureEnd.add(this, &ElasticViewport::pinchEnded);
}

void ElasticViewport::stop() {
    interact_->mouseUp.remove(this, &ElasticViewport::mouseUp);
    interact_->panGestureEnd.remove(this, &ElasticViewport::panEnded);
    interact_->pinchGestureEnd.remove(this, &ElasticViewport::pinchEnded);
}

void ElasticViewport::mouseUp() {
    if (interact_->isDragging()) dragFinished();
}

void ElasticViewport::pinchEnded() {
    if (!interact_->zoomsByWheel()) dragFinished();
}

// Compares both ends of the view with lines PAN_BOUND from the canvas edges. With the left line at
// 100 and the view at 40 the push is 60, sent off as 300. pan_ tells panEnded() that a push-back
// has begun.
void ElasticViewport::dragFinished() {
    const Rect& seen = viewport_->rect();
    Point push;
    pan_ = false;
    const auto pushBack = [this](double& by, double low, double lowLine, double high, double highLine) {
        if (low <= lowLine)
            by = lowLine - low;
        else if (high >= highLine)
            by = highLine - high;
        else
            return;
        pan_ = true;
    };
    pushBack(push.x, seen.x, left_, viewport_->right(), right_);
    pushBack(push.y, seen.y, top_, viewport_->bottom(), bottom_);
    if (!pan_) return;
    // Drops the listener that panEnded() may have added, so the push-back does not end in another
    // check.
    velocityPan_->reset();
    velocityPan_->addPanCommand(push.x * 5, push.y * 5);
}

void ElasticViewport::panEnded(Point velocity) {
    dragFinished();
    if (pan_ || !velocityAvailable) return;
    // The coast divides by the scale once.
    const double square = viewport_->scale() * viewport_->scale();
    velocityPan_->addPanCommand(-velocity.x * square, velocity.y * square);
    // The coast may run over a line, so the check comes again when it ends.
    velocityPan_->panningFinished.addOnce(this, &ElasticViewport::dragFinished);
}

// --- AutoScreenPan

void AutoScreenPan::addPointToCenter() {
    const Rect& canvas = viewport_->bounds();
    addPoint({canvas.x + half(canvas.width), canvas.y + half(canvas.height)});
}

void AutoScreenPan::begin(const Point& point) {
    // The viewport is moved by its top left, so half its size puts the point in the middle.
    target_ = point - Point{viewport_->rect().width / 2, viewport_->rect().height / 2};
    // No distance is negative, so the first step is not taken for a standstill.
    lastDistance_ = -1;
}

void AutoScreenPan::update() {
    const Point here{viewport_->rect().x, viewport_->rect().y};
    const Point way = target_ - here;
    const double distance = std::sqrt(way.x * way.x + way.y * way.y);
    // From 100 away it steps 10, then about 9.5; below a distance of 4 it counts as arrived.
    const double step = std::sqrt(distance);
    if (distance == 0) return disable();
    // Near enough, or held at the edge of the canvas.
    const bool arrived = step < 2 || distance == lastDistance_;
    // Kept before disable(), which may begin the next leg and set it to −1.
    lastDistance_ = distance;
    if (arrived) disable();
    viewport_->moveTo(here.x + step * way.x / distance, here.y + step * way.y / distance);
}
