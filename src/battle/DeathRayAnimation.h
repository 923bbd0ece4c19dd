#pragma once

#include "moraki/Component.h"
#include "moraki/Point3.h"

class CanvasGameRoot;

// The picture of a beam: from the middle of a tower through a point, a piece longer in each frame. Each piece
// flickers and fades.
class DeathRayAnimation : public Behavior {
public:
    static constexpr ComponentKey<DeathRayAnimation> key{"DeathRayAnimation"};
    DeathRayAnimation(Point from, const Point3& through) : from_(from), through_(through) {}

    void bind() override;
    void update() override;

private:
    const Point from_;
    const Point3 through_;
    CanvasGameRoot* canvasRoot_ = nullptr;
    double angle_ = 0;  // on the canvas
    Point step_;        // over the ground, from one piece to the next
    int laid_ = 0;
};
