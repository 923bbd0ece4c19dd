#pragma once

#include <memory>
#include <optional>

#include "base/Signal.h"
#include "velum/Juggler.h"
#include "velum/Painter.h"
#include "velum/Stage.h"

namespace velum {

class GpuPainter;

// The display list of one run of the game: its stage, its clock and its drawing. It takes the player's
// touches from the platform; when it advances and draws, its owner says. Ending it leaves the GPU context
// alive; a restart makes another.
//
// Without an open window everything runs but the drawing.
class Velum {
public:
    struct Options {
        Size stage{1136, 640};     // units
        Size viewport{1136, 640};  // px
    };
    explicit Velum(const Options& options);
    Velum() : Velum(Options{}) {}
    Velum(const Velum&) = delete;
    Velum& operator=(const Velum&) = delete;
    ~Velum();

    Stage& stage() { return *stage_; }
    Juggler& juggler() { return juggler_; }
    double contentScaleFactor() const { return contentScaleFactor_; }  // px of a unit
    Point toPixels(Point stagePosition) const { return stagePosition * contentScaleFactor_; }
    // The screen has changed. Everything on the stage is told, and texts are drawn anew.
    void resize(Size stage, Size viewport);

    // One frame. Tweens and delayed calls advance by the time since the last one, then controls validate.
    void advance();
    // Fills the screen with the stage's colour.
    void clear();
    // Over what is there.
    void draw();
    // For who needs nothing in between.
    void step() { advance(), draw(); }

    // The seconds of each step, for what moves without a tween. Comes before `validating`.
    Signal<double> advanced;
    Signal<> validating;

    // A touch in units of the stage, on the road that the player's take.
    void touch(int id, TouchPhase phase, Point position);
    // Touches the middle of what is seen of the object and lets go. False if something else lies there.
    bool tap(DisplayObject& object);

private:
    Options options_;
    double contentScaleFactor_;
    std::shared_ptr<Stage> stage_;
    Juggler juggler_;
    std::int64_t lastStep_;
    std::optional<Point> mouse_;  // where it has moved since the last step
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
