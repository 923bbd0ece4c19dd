#include "moraki/BaseInteract.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Log.h"
#include "base/Numbers.h"
#include "moraki/GameRoot.h"
#include "moraki/Viewport.h"

namespace {
double farthestSide(Point way) {
    return std::max(std::abs(way.x), std::abs(way.y));
}
}  // namespace

void BaseInteract::bind() {
    root_ = &GameRoot::of(*owner());
    viewport_ = root_->viewport;
}

void BaseInteract::config() {
    dragThreshold_ = toInt32(root_->options.dpi / 16);
    Behavior::config();
}

void BaseInteract::destroy() {
    Behavior::destroy();
    if (down_) drop();
    click.removeAll();
    dragStarted.removeAll();
    moveDrag.removeAll();
}

void BaseInteract::pointerDown() {
    if (!isEnabled()) return;
    const Meets met = metAt(stagePosition_);
    onCanvas_ = met == Meets::scene;
    onSign_.reset();
    if (met == Meets::sign) onSign_ = position_;
    cameFromSign_ = onSign_.has_value();
    if (onCanvas_) press();
}

void BaseInteract::press() {
    mouseDown.dispatch();
    grab();
}

void BaseInteract::pointerMoved(Point position) {
    if (!isEnabled()) return;
    const double scale = viewport_->scale();
    const Rect& seen = viewport_->rect();
    position_ = position;
    stagePosition_ = position * (1 / root_->options.contentScaleFactor);
    renderPosition_ = position * scale;
    projectedPosition_ = renderPosition_ + Point{seen.x, seen.y};

    if (onSign_ && farthestSide(position - *onSign_) > dragThreshold_) {
        onSign_.reset();
        onCanvas_ = true;
        press();
    }
    if (down_ && !dragging_ && !zooming_) {
        dragging_ = true;
        grabbedScreen_ = renderPosition_;
        grabbedCanvas_ = {seen.x, seen.y};
        dragStarted.dispatch();
    }
    if (!dragging_) return;
    moveDiff_ = renderPosition_ - grabbedScreen_;
    if (underDragThreshold_) {
        underDragThreshold_ = !cameFromSign_ && farthestSide(moveDiff_) / scale <= dragThreshold_;
    } else {
        moveDrag.dispatch();
    }
}

void BaseInteract::pointerUp() {
    onSign_.reset();
    if (!isEnabled() || !onCanvas_) return;
    // Also if a listener fails: with a touch that never ends, neither scene nor interface takes another.
    struct Drop {
        BaseInteract& interact;
        ~Drop() { interact.drop(); }
    } dropped{*this};
    mouseUp.dispatch();
    if (down_ && underDragThreshold_ && !zooming_) click.dispatch();
}

void BaseInteract::panEnded(Point velocity) {
    if (!isEnabled() || !onCanvas_) return;
    drop();
    panGestureEnd.dispatch(velocity);
}

void BaseInteract::pinchMoved(Point position, double ratio, bool fromWheel) {
    if (!isEnabled()) return;
    if (std::exchange(onSign_, {}))
        onCanvas_ = true;
    else if (fromWheel && !down_)
        onCanvas_ = metAt(position * (1 / root_->options.contentScaleFactor)) != Meets::interface;
    if (!onCanvas_) return;
    if (!zooming_) holdsOn_ = fromWheel && down_;
    if (!down_) grab();
    underDragThreshold_ = false;
    const double u = position.x / root_->options.screenPx.width,
                 v = position.y / root_->options.screenPx.height;
    if (!zooming_) {
        const Rect& seen = viewport_->rect();
        zooming_ = dragging_ = true;
        grabbedZoom_ = {seen.x + seen.width * u, seen.y + seen.height * v};
        trace("start zoom " + std::to_string(grabbedZoom_.x) + ", " + std::to_string(grabbedZoom_.y));
    }
    viewport_->zoomFocalRatio(u, v, grabbedZoom_.x, grabbedZoom_.y, ratio);
}

void BaseInteract::pinchEnded() {
    if (!isEnabled()) return;
    dragging_ = zooming_ = false;
    if (!holdsOn_) drop();
    pinchGestureEnd.dispatch();
}

BaseInteract::Meets BaseInteract::metAt(Point stagePosition) const {
    return meets ? meets(stagePosition) : Meets::scene;
}

void BaseInteract::grab() {
    down_ = underDragThreshold_ = true;
    if (setInterfaceTouchable) setInterfaceTouchable(false);
}

void BaseInteract::drop() {
    dragging_ = down_ = false;
    if (setInterfaceTouchable) setInterfaceTouchable(true);
}
