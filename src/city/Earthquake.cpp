#include "city/Earthquake.h"

#include <algorithm>

#include "base/RandomLooks.h"
#include "city/CanvasGameRoot.h"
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
    timeLeft_ = std::min(timeLeft_ + seconds * scene().sync().fps, longest);
    enable();
}

void Earthquake::rest() {
    rest_ = {scene().viewport->rect().x, scene().viewport->rect().y};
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
    timeLeft_ -= scene().sync().precise;
    if (timeLeft_ <= 0) disable();
    const auto spread = [this] { return (randomLooks().next() * 2 - 1) * shock_; };
    const double dx = 2 * spread(), dy = spread();
    if (shock_ > 2) --shock_;
    scene().viewport->moveTo(rest_.x + dx, rest_.y + dy);
}
