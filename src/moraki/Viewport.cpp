#include "moraki/Viewport.h"

#include <algorithm>

#include "base/Numbers.h"
#include "moraki/FrameSetup.h"
#include "moraki/GameRoot.h"

void Viewport::bind() {
    root_ = &GameRoot::of(*owner());
}

void Viewport::config() {
    if (initialized) return;
    Attribute::config();

    measureScales();
    rect_ = {-screen_.width / 2, -screen_.height / 2, screen_.width, screen_.height};
    bounds_ = canvas_;
    zoomReset();
    center();
    invalidate(INVALIDATED_CANVAS_RECT);
    centerZoomFocalPoint();
    arrangeCanvasAndViewport();
}

void Viewport::measureScales() {
    const double unit = 2 / root_->options.oneDp;
    maxScaleFixed_ = unit * MAX_SCALE_FACTOR;
    nearest_ = REFERENCE_ASSET_HEIGHT_PX / root_->options.dpi / REFERENCE_ASSET_HEIGHT_EXPECTED_INCHES;
    stdScale_ =
        nearest_ <= maxScaleFixed_ ? nearest_ + (maxScaleFixed_ - nearest_) * 0.35 : unit * STD_SCALE_FACTOR;
}

void Viewport::resize(const Size& screenPx, double growth) {
    screen_ = screenPx;
    measureScales();
    zoomFixed(scale_ / growth);
    invalidate(INVALIDATED_CANVAS_RECT);
}

void Viewport::destroy() {
    canvasRectChanged.removeAll();
    Attribute::destroy();
}

void Viewport::moveTo(double x, double y) {
    rect_.x = x;
    rect_.y = y;
    invalidate(INVALIDATED_PAN);
}

void Viewport::centerTo(double x, double y) {
    moveTo(x - rect_.width / 2, y - rect_.height / 2);
}

void Viewport::zoomFocalRatio(double u, double v, double canvasX, double canvasY, double amount) {
    scale_ = std::max(std::min(scale_ / amount, maxScale_), minScale_);
    focalU_ = u;
    focalV_ = v;
    focal_ = {canvasX, canvasY};
    invalidate(INVALIDATED_ZOOM);
}

void Viewport::zoomFixed(double newScale) {
    focalU_ = focalV_ = 0.5;
    centerZoomFocalPoint();
    scale_ = newScale;
    invalidate(INVALIDATED_ZOOM);
}

void Viewport::centerZoomFocalPoint() {
    focal_ = {rect_.x + half(rect_.width), rect_.y + half(rect_.height)};
}

void Viewport::invalidate(int what) {
    invalidated_ |= what;
    if (root_) root_->validator->allInvalidated = true;
}

void Viewport::arrangeCanvasAndViewport() {
    if (invalidated_ == 0) return;
    if (invalidated_ & INVALIDATED_CANVAS_RECT) {
        const double wholeCanvas = std::min(bounds_.width / screen_.width, bounds_.height / screen_.height);
        maxScale_ = std::min(maxScaleFixed_, wholeCanvas);
        // However large the screen, nothing beyond the canvas is ever seen.
        minScale_ = std::min(nearest_, wholeCanvas);
        canvasRectChanged.dispatch();
    }
    if (invalidated_ & INVALIDATED_ZOOM) {
        // On a device where the limits cross, the closer one counts.
        scale_ = std::max(std::min(scale_, maxScale_), minScale_);
        rect_.width = screen_.width * scale_;
        rect_.height = screen_.height * scale_;
        rect_.x = focal_.x - focalU_ * rect_.width;
        rect_.y = focal_.y - focalV_ * rect_.height;
    }
    if (rect_.x < bounds_.x)
        rect_.x = bounds_.x;
    else if (rect_.right() > bounds_.right())
        rect_.x = bounds_.right() - rect_.width;
    if (rect_.y < bounds_.y)
        rect_.y = bounds_.y;
    else if (rect_.bottom() > bounds_.bottom())
        rect_.y = bounds_.bottom() - rect_.height;

    right_ = rect_.right();
    bottom_ = rect_.bottom();
    centerX_ = rect_.x + rect_.width / 2;
    centerY_ = rect_.y + rect_.height / 2;
    placeOverlay();
    invalidated_ = 0;
}

void Viewport::setOverlay(PlaceOverlay place) {
    placeOverlay_ = std::move(place);
    placeOverlay();
}

void Viewport::placeOverlay() {
    if (!placeOverlay_) return;
    const double overlayScale = 1 / root_->options.contentScaleFactor / scale_;
    placeOverlay_({-rect_.x * overlayScale, -rect_.y * overlayScale}, overlayScale);
}
