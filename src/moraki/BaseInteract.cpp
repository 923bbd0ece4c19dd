/*
 * Turns pointer moves, taps, pans and pinches into the scene's signals. The state of a touch lies
 * in finger_: pointerMoved() places it, pointerDown() finds out whether scene, sign or interface
 * gets it, and press() begins it. From then on pointerMoved() can make it a drag and pinchMoved()
 * a zoom, until drop() ends it and gives the interface its touches back.
 */
#include "moraki/BaseInteract.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Log.h"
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

void BaseInteract::destroy() {
    Behavior::destroy();
    if (finger_.down) drop();
    click.removeAll();
    dragStarted.removeAll();
    moveDrag.removeAll();
}

void BaseInteract::pointerDown() {
    if (!isEnabled()) return;
    const Meets met = metAt(finger_.stagePosition);
    finger_.onCanvas = met == Meets::scene;
    finger_.onSign.reset();
    // On a sign nothing is heard yet: if the finger lifts, pointerUp() stops at onCanvas. Only a
    // slip or a pinch gives the touch to the scene.
    if (met == Meets::sign) finger_.onSign = finger_.position;
    finger_.cameFromSign = finger_.onSign.has_value();
    if (finger_.onCanvas) press();
}

void BaseInteract::press() {
    mouseDown.dispatch();
    finger_.pressed = finger_.position;
    finger_.down = finger_.underDragThreshold = true;
}

void BaseInteract::pointerMoved(Point position) {
    if (!isEnabled()) return;
    if (finger_.onSign && farthestSide(position - *finger_.onSign) > slipOfATap) {
        // With a slip of 20, a finger that goes from 100 to 125 is first put back to 100 for
        // mouseDown, then on to 125, where the drag starts.
        pointerMoved(*std::exchange(finger_.onSign, {}));  // what it presses lies where it came down
        finger_.onCanvas = true;
        press();
    }
    const double scale = viewport_->scale();
    const Rect& seen = viewport_->rect();
    finger_.position = position;
    finger_.stagePosition = position * (1 / root_->options.contentScaleFactor);
    // At a scale of 2 with the camera at 100, px 10 lies 20 from the camera's edge and at 120 on
    // the canvas.
    finger_.renderPosition = position * scale;
    finger_.projectedPosition = finger_.renderPosition + Point{seen.x, seen.y};

    if (finger_.down && !finger_.dragging && !zooming_) {
        finger_.dragging = true;
        finger_.grabbedScreen = finger_.renderPosition;
        finger_.grabbedCanvas = {seen.x, seen.y};
        dragStarted.dispatch();
    }
    if (!finger_.dragging) return;
    finger_.moveDiff = finger_.renderPosition - finger_.grabbedScreen;
    if (finger_.underDragThreshold) {
        // With a threshold of 20, 20 px is still a tap; at 21 the interface is shut off, and
        // moveDrag follows only with the next move.
        finger_.underDragThreshold =
            !finger_.cameFromSign && farthestSide(position - finger_.pressed) <= dragThreshold;
        if (!finger_.underDragThreshold) takeInterface();
    } else {
        moveDrag.dispatch();
    }
}

void BaseInteract::pointerUp() {
    finger_.onSign.reset();
    if (!isEnabled() || !finger_.onCanvas) return;
    // Also if a listener fails: with a touch that never ends, neither scene nor interface takes another.
    struct Drop {
        BaseInteract& interact;
        ~Drop() { interact.drop(); }
    } dropped{*this};
    // `down` stays set until the function ends, because isTap() needs it after mouseUp.
    mouseUp.dispatch();
    if (isTap()) click.dispatch();
}

void BaseInteract::pointerLost() {
    finger_.onSign.reset();
    // A drag just ends there. Of a tap nothing has come yet, and nothing will.
    if (!finger_.down || !finger_.underDragThreshold) return;
    finger_.onCanvas = false;
    drop();
}

void BaseInteract::furtherTap(Point position) {
    // The resting finger is laid aside whole, so its drag and grab points come back as they were.
    const Finger resting = std::exchange(finger_, {});
    pointerMoved(position);
    pointerDown();
    pointerUp();
    finger_ = resting;
    if (finger_.down) mouseDown.dispatch();  // what the tap has changed is not what this one holds
}

void BaseInteract::panEnded(Point velocity) {
    if (!isEnabled() || !finger_.onCanvas) return;
    drop();
    panGestureEnd.dispatch(velocity);
}

void BaseInteract::pinchMoved(Point position, double ratio, bool fromWheel, bool hasPointer) {
    if (!isEnabled()) return;
    if (std::exchange(finger_.onSign, {})) finger_.onCanvas = true;
    const bool isBeside = (fromWheel || !hasPointer) && !finger_.down;  // whatever the pointer rests on
    const Point place = position * (1 / root_->options.contentScaleFactor);
    if (!zooming_ && (isBeside ? metAt(place) == Meets::interface : !finger_.onCanvas)) return;
    zoomsByWheel_ = fromWheel;
    // Has to be read before `down` is set below, or a wheel turn alone would look like a finger
    // held down.
    if (!zooming_) holdsOn_ = fromWheel && finger_.down;
    finger_.down = true;
    finger_.underDragThreshold = false;
    const double u = position.x / root_->options.screenPx.width,
                 v = position.y / root_->options.screenPx.height;
    if (!zooming_) {
        const Rect& seen = viewport_->rect();
        zooming_ = finger_.dragging = true;
        takeInterface();
        // The canvas point under the fingers, kept for the whole zoom: at u = 0.25, a view that
        // starts at 100 and is 800 wide gives 300.
        grabbedZoom_ = {seen.x + seen.width * u, seen.y + seen.height * v};
        trace("start zoom " + std::to_string(grabbedZoom_.x) + ", " + std::to_string(grabbedZoom_.y));
    }
    viewport_->zoomFocalRatio(u, v, grabbedZoom_.x, grabbedZoom_.y, ratio);
}

void BaseInteract::pinchEnded() {
    if (!isEnabled()) return;
    finger_.dragging = zooming_ = false;
    // A finger held through a wheel zoom stays down, so its next move begins a new drag from the
    // zoomed camera.
    if (!holdsOn_) drop();
    pinchGestureEnd.dispatch();
}

BaseInteract::Meets BaseInteract::metAt(Point stagePosition) const {
    return meets ? meets(stagePosition) : Meets::scene;
}

void BaseInteract::takeInterface() {
    if (setInterfaceTouchable) setInterfaceTouchable(false);
}

// Also follows a plain tap, so `true` may come without a `false` before it.
void BaseInteract::drop() {
    finger_.dragging = finger_.down = false;
    if (setInterfaceTouchable) setInterfaceTouchable(true);
}
