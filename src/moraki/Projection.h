#pragma once

#include <memory>

#include "moraki/Component.h"
#include "moraki/Point3.h"

// How a sprite's point becomes a place on the canvas and a depth: `to.x`, `to.y` where the top left of its
// picture goes, `to.z` the order of drawing, smaller first. This one takes the point as it is.
class BaseProjection : public Attribute {
public:
    static constexpr ComponentKey<BaseProjection> key{"BaseProjection"};
    explicit BaseProjection(const Point3& anchor = {}, const Point3& depth = {})
        : offset(anchor), sortPoint(depth) {}

    virtual void transform(const Point3& from, Point3& to) const;
    // A canvas point back into the world. The height stays as it was.
    virtual void reverse(Point from, Point3& to) const;
    Point3 transform(const Point3& from) const;
    Point3 reverse(Point from) const;

    Point3 offset;     // the point of the picture that stands on the sprite's point
    Point3 sortPoint;  // added to the depth
};

// The tile grid seen from above at an angle.
class IsoProjection : public BaseProjection {
public:
    // Canvas units of a step along the grid, and up.
    static constexpr double PITCH_X = 130, PITCH_Y = 78, PITCH_Z = 104;

    explicit IsoProjection(const Point3& anchor = {}, const Point3& depth = {}, double x = 0, double y = 0)
        : BaseProjection(anchor, depth), pitchX(x != 0 ? x : PITCH_X), pitchY(y != 0 ? y : PITCH_Y) {}

    using BaseProjection::reverse;
    using BaseProjection::transform;
    void config() override;
    void transform(const Point3& from, Point3& to) const override;
    // The ground point under a canvas point.
    void reverse(Point from, Point3& to) const override;

    const double pitchX, pitchY, pitchZ = PITCH_Z;

private:
    int ownerId_ = 0;  // tells equal depths apart, from the first refresh after the set-up on
};

// Beside the parent sprite: the point says where the parent's point lies, seen from this sprite's top left.
// So a positive x puts it to the left of the parent, a positive y above. z orders the children among
// themselves.
class OffsetProjection : public BaseProjection {
public:
    explicit OffsetProjection(const Point3& anchor = {}) : BaseProjection(anchor) {}

    using BaseProjection::reverse;
    using BaseProjection::transform;
    void bind() override;
    void transform(const Point3& from, Point3& to) const override;
    void reverse(Point from, Point3& to) const override;

protected:
    std::shared_ptr<const Point3> parentProjected_ = std::make_shared<Point3>();
};
