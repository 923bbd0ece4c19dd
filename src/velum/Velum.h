#pragma once

#include <functional>
#include <memory>

#include "base/Signal.h"
#include "velum/Juggler.h"
#include "velum/Painter.h"
#include "velum/Stage.h"

namespace velum {

class GpuPainter;

// The display list of one run of the game: its stage, its clock and its drawing. It takes the player's
// touches and the frame event from the platform. Ending it leaves the GPU context alive; a restart makes
// another.
//
// Without an open window everything runs but the drawing.
class Velum {
public:
    struct Options {
        Size stage{1136, 640};     // units
        Size viewport{1136, 640};  // px
        std::function<std::shared_ptr<DisplayObject>()> makeRoot = {};
    };
    explicit Velum(const Options& options);
    Velum() : Velum(Options{}) {}
    Velum(const Velum&) = delete;
    Velum& operator=(const Velum&) = delete;
    ~Velum();

    // Makes the root, puts it on the stage, announces it and begins to draw.
    void start();
    Signal<> rootCreated;
    const std::shared_ptr<DisplayObject>& root() const { return root_; }

    Stage& stage() { return *stage_; }
    Juggler& juggler() { return juggler_; }
    double contentScaleFactor() const { return contentScaleFactor_; }  // px of a unit
    Point toPixels(Point stagePosition) const { return stagePosition * contentScaleFactor_; }
    // The screen has changed. Everything on the stage is told, and texts are drawn anew.
    void resize(Size stage, Size viewport);

    // While the frame is shared, the scene clears, calls step() and presents. Else velum does all that by
    // itself in each frame event.
    bool sharesFrame() const { return sharesFrame_; }
    void setSharesFrame(bool shares) { sharesFrame_ = shares; }

    // One step: tweens and delayed calls advance by the time since the last one, then controls validate, then
    // the stage is drawn.
    void step();

    // The seconds of each step, for what moves without a tween. Comes before `validating`.
    Signal<double> advanced;
    Signal<> validating;

    // A touch in units of the stage, on the road that the player's take.
    void touch(int id, TouchPhase phase, Point position);
    // Touches the middle of what is seen of the object and lets go. False if something else lies there.
    bool tap(DisplayObject& object);

private:
    void ownFrame();
    void advance();
    void draw();

    Options options_;
    double contentScaleFactor_;
    std::shared_ptr<Stage> stage_;
    std::shared_ptr<DisplayObject> root_;
    Juggler juggler_;
    std::int64_t lastStep_;
    bool sharesFrame_ = false;
    Painter painter_;
    int filterChanges_ = -1;
    std::unique_ptr<GpuPainter> gpu_;  // none without a window
    Connections connections_;
};

// The one that lives now. There is one from the first start on; tests make their own.
Velum& theVelum();
bool hasVelum();
inline Juggler& theJuggler() {
    return theVelum().juggler();
}
// Px of a unit, also where there is no velum: then 1.
double contentScaleFactor();

}  // namespace velum
