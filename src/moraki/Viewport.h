#pragma once

#include <functional>

#include "base/Geometry.h"
#include "base/SimulationSignal.h"
#include "moraki/Component.h"

class GameRoot;

// The camera: which part of the canvas is seen. Everybody only writes wishes here; the frame set-up settles
// all of them at once and keeps the camera on the canvas. Until then right, bottom and the centre are those
// of the last frame.
class Viewport : public Attribute {
public:
    static constexpr ComponentKey<Viewport> key{"Viewport"};
    static constexpr double REFERENCE_ASSET_HEIGHT_PX = 200, REFERENCE_ASSET_HEIGHT_EXPECTED_INCHES = 1.1,
                            STD_SCALE_FACTOR = 1.2, MAX_SCALE_FACTOR = 2.8;

    Viewport(const Size& screenPx, const Rect& canvas) : screen_(screenPx), canvas_(canvas) {}

    // --- Wishes.
    void moveTo(double x, double y);  // the top left
    void center() { centerTo(0, 0); }
    void centerTo(double x, double y);
    // Zooms in by `amount`, so that a canvas point stays at (u, v) of the screen, from 0 to 1.
    void zoomFocalRatio(double u, double v, double canvasX, double canvasY, double amount);
    void zoomFixed(double scale);
    void zoomOutMax() { zoomFixed(maxScaleFixed_); }
    void zoomReset() { zoomFixed(stdScale_); }

    // Another screen, on which a unit is so many times as large. The middle stays in the middle.
    void resize(const Size& screenPx, double growth);

    // Settles all wishes now.
    void arrangeCanvasAndViewport();
    bool isInvalidated() const { return invalidated_ != 0; }

    // --- What is seen, in canvas units.
    const Rect& rect() const { return rect_; }
    double right() const { return right_; }
    double bottom() const { return bottom_; }
    double centerX() const { return centerX_; }
    double centerY() const { return centerY_; }
    double scale() const { return scale_; }  // canvas units of a px; more is farther away
    double minScale() const { return minScale_; }
    double maxScale() const { return maxScale_; }            // for this screen and canvas
    double maxScaleFixed() const { return maxScaleFixed_; }  // for this device
    double stdScale() const { return stdScale_; }
    const Rect& bounds() const { return bounds_; }  // the camera stays within

    SimulationSignal<> canvasRectChanged;

    // What lies over the scene and goes along with it. It gets its place and its scale in units of the
    // interface: a child of it at a canvas point then shows at that point.
    using PlaceOverlay = std::function<void(Point position, double scale)>;
    void setOverlay(PlaceOverlay place);

    void bind() override;
    void config() override;
    void destroy() override;

private:
    enum { INVALIDATED_CANVAS_RECT = 1, INVALIDATED_PAN = 2, INVALIDATED_ZOOM = 4 };
    void invalidate(int what);
    void centerZoomFocalPoint();
    void measureScales();
    void placeOverlay();

    Size screen_;
    Rect canvas_, bounds_, rect_;
    double right_ = 0, bottom_ = 0, centerX_ = 0, centerY_ = 0;
    double nearest_ = 1;  // for this device
    double scale_ = 1, minScale_ = 1, maxScale_ = 1, maxScaleFixed_ = 1, stdScale_ = 1;
    double focalU_ = 0.5, focalV_ = 0.5;
    Point focal_;
    int invalidated_ = 7;
    GameRoot* root_ = nullptr;
    PlaceOverlay placeOverlay_;
};
