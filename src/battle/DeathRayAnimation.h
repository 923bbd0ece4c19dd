#pragma once

#include "city/Parts.h"
#include "moraki/Point3.h"

// The picture of a beam: from the middle of a tower through a point, a piece longer in each frame. Each piece
// flickers and fades.
class DeathRayAnimation : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<DeathRayAnimation> key{"DeathRayAnimation"};
    DeathRayAnimation(Point from, const Point3& through) : from_(from), through_(through) {}

    void bind() override;
    void update() override;

private:
    const Point from_;
    const Point3 through_;
    double angle_ = 0;  // on the canvas
    Point step_;        // over the ground, from one piece to the next
    int laid_ = 0;
};
