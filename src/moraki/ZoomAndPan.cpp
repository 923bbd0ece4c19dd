#include "moraki/ZoomAndPan.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "moraki/FpsSync.h"
#include "moraki/ScreenPan.h"
#include "moraki/Viewport.h"

void ZoomAndPan::stop() {
    root_->elasticViewport->enable();
    QueuedPan::stop();
}

void ZoomAndPan::clockJumped(std::int32_t, std::int32_t gameTime) {
    endTime_ = wrappingSum(endTime_, gameTime);
    halfTime_ = wrappingSum(halfTime_, gameTime);
}

void ZoomAndPan::begin(const ZoomPoint& point) {
    using Profile = ZoomPoint::Profile;
    root_->elasticViewport->disable();
    flight_ = point;
    oneDp_ = root_->options.oneDp;
    const int now = root_->sync().currentGameTime;
    hasArrived_ = false;
    endTime_ = now + flight_.duration;
    halfTime_ = now + flight_.duration / 2;
    startX_ = viewport_->centerX();
    startY_ = viewport_->centerY();
    startScale_ = viewport_->scale();
    const double targetScale = flight_.viewportScale, peak = flight_.peakZoom;
    const double distance = std::hypot(flight_.x - startX_, flight_.y - startY_);

    inPlace_ = distance < 4;
    if (inPlace_) {
        flight_.x = startX_;
        flight_.y = startY_;
    }
    switch (flight_.profile) {
        case Profile::distance:
            middleScale_ = inPlace_ ? std::min(std::max(startScale_, targetScale) +
                                                   peak * toInt32(std::abs(startScale_ - targetScale)),
                                               viewport_->maxScaleFixed())
                                    : (startScale_ + targetScale) / 2 + peak * distance / 1000;
            break;
        case Profile::maxScale:
            middleScale_ = std::max({startScale_, peak, targetScale});
            break;
        case Profile::direct:
            middleScale_ = (startScale_ + targetScale) / 2;
            break;
    }
    if (!inPlace_) scaleOverDistance_ = Quadratic::through(distance, startScale_, middleScale_, targetScale);
}

namespace {

double easeOut(double t) {
    return 2 * t - t * t;
}

double easeInOut(double t) {
    return t < 0.5 ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
}

}  // namespace

void ZoomAndPan::update() {
    if (hasArrived_) return disable();
    const int now = root_->sync().currentGameTime;
    hasArrived_ = endTime_ <= now;  // however slowly the pictures come, the last one shows the target
    const double way = hasArrived_ ? 1 : easeOut(1 - static_cast<double>(endTime_ - now) / flight_.duration);
    // Also in place: a zoom cuts the middle to whole units, which would add up from frame to frame.
    viewport_->centerTo(startX_ + (flight_.x - startX_) * way, startY_ + (flight_.y - startY_) * way);
    const double resized = oneDp_ / root_->options.oneDp;
    viewport_->zoomFixed((hasArrived_ ? flight_.viewportScale : scaleAt(now)) * resized);
}

double ZoomAndPan::scaleAt(int now) const {
    if (inPlace_) return scaleInPlace(now);
    // As seen in the last frame, held at the edge of the canvas.
    return scaleOverDistance_(std::hypot(flight_.x - viewport_->centerX(), flight_.y - viewport_->centerY()));
}

double ZoomAndPan::scaleInPlace(int now) const {
    const double target = flight_.viewportScale;
    if (flight_.profile == ZoomPoint::Profile::direct)
        return startScale_ +
               (target - startScale_) * easeOut(1 - static_cast<double>(endTime_ - now) / flight_.duration);
    // Up to the middle scale in the first half of the time, from there to the target in the second.
    const double half = flight_.duration / 2.0;
    if (now < halfTime_)
        return startScale_ + (middleScale_ - startScale_) * easeOut(1 - (halfTime_ - now) / half);
    return middleScale_ + (target - middleScale_) * easeInOut(1 - (endTime_ - now) / half);
}
