/*
 * Shakes the picture by moving the viewport a random way from a resting point on every update.
 * Each step first adds to that point whatever else has moved the camera, then draws a new offset
 * and remembers where it left the view. While the shake is active, a drag resets both points to
 * the present view.
 */
#include "city/Earthquake.h"

#include <algorithm>
#include <limits>

#include "base/RandomLooks.h"
#include "city/CanvasGameRoot.h"
#include "city/MorakiNotifier.h"
#include "moraki/BaseInteract.h"
#include "moraki/FpsSync.h"
#include "moraki/Viewport.h"

void Earthquake::startEarthquakeSecond(double seconds) {
    constexpr double longest = 50;
    if (!isEnabled()) {
        rest();
        timeLeft_ = 0;
    }
    shock_ = 20 * seconds;
    // Counted in frames, so the limit is 50 frames. It also cuts an endless shake down to 50.
    timeLeft_ = std::min(timeLeft_ + seconds * scene().sync().fps, longest);
    enable();
    scene().notifier->vibrate(seconds);
}

void Earthquake::startEarthquake() {
    rest();
    shock_ = 5;
    timeLeft_ = std::numeric_limits<double>::max();
    enable();
}

void Earthquake::rest() {
    rest_ = shaken_ = {scene().viewport->rect().x, scene().viewport->rect().y};
}

// The player zooms, or the view still coasts: that goes on below the shake.
void Earthquake::followCamera() {
    const Rect& seen = scene().viewport->rect();
    // With rest 100, shaken 104 and the camera now at 110, the rest becomes 106.
    rest_ = rest_ + (Point{seen.x, seen.y} - shaken_);
}

void Earthquake::start() {
    Behavior::start();
    scene().userInteract->moveDrag.add(this, &Earthquake::rest);
}

void Earthquake::stop() {
    scene().userInteract->moveDrag.remove(this, &Earthquake::rest);
    Behavior::stop();
}

void Earthquake::update() {
    followCamera();
    timeLeft_ -= scene().sync().precise;
    if (timeLeft_ <= 0) disable();
    // Up to shock_ either way, and twice that sideways: a shock of 5 gives 10 across and 5 down.
    const auto spread = [this] { return (randomLooks().next() * 2 - 1) * shock_; };
    const double dx = 2 * spread(), dy = spread();
    if (shock_ > 2) --shock_;
    // At the edge of the canvas the camera goes no further, which must not look like somebody's wish.
    const Rect &seen = scene().viewport->rect(), &canvas = scene().viewport->bounds();
    const auto inside = [](double at, double first, double last) {
        // A view larger than the canvas would put last below first, which std::clamp doesn't
        // allow.
        return std::clamp(at, first, std::max(first, last));
    };
    shaken_ = {inside(rest_.x + dx, canvas.x, canvas.right() - seen.width),
               inside(rest_.y + dy, canvas.y, canvas.bottom() - seen.height)};
    scene().viewport->moveTo(shaken_.x, shaken_.y);
}
