/*
 * Turns world points into canvas places with a drawing depth, and back: as they are, on a tilted
 * tile grid, or beside a parent sprite. The versions that return a point go through the virtual
 * ones, so a subclass overrides only those.
 */
#include "moraki/Projection.h"

#include "moraki/Entity.h"
#include "moraki/Position.h"

void BaseProjection::transform(const Point3& from, Point3& to) const {
    to.x = from.x - offset.x;
    to.y = from.y - offset.y;
    to.z = from.z;
}

void BaseProjection::reverse(Point from, Point3& to) const {
    to.x = from.x;
    to.y = from.y;
}

Point3 BaseProjection::transform(const Point3& from) const {
    Point3 to;
    transform(from, to);
    return to;
}

Point3 BaseProjection::reverse(Point from) const {
    Point3 to;
    reverse(from, to);
    return to;
}

void IsoProjection::config() {
    ownerId_ = owner()->id();
    BaseProjection::config();
}

void IsoProjection::transform(const Point3& from, Point3& to) const {
    // With pitches 130 and 78 the point (3, 1) gives x 130 and y 156; reverse() brings these back
    // to (3, 1).
    const double x = (from.x - from.y) * pitchX / 2;
    const double y = (from.x + from.y) * pitchY / 2;
    // Neither the height nor the picture's anchor changes the order.
    to.z = y + sortPoint.y + (x + sortPoint.x) / 1000 + ownerId_ / 1000000000.0;
    to.x = x - offset.x;
    to.y = y - offset.y - from.z * pitchZ;
}

void IsoProjection::reverse(Point from, Point3& to) const {
    to.x = (from.x * pitchY + from.y * pitchX) / (pitchX * pitchY);
    to.y = (from.y * pitchX - from.x * pitchY) / (pitchX * pitchY);
}

void OffsetProjection::bind() {
    // Shares the parent's projected object, so its later moves show up here. Without one, the zero
    // point serves.
    if (const Entity* parent = owner()->parent())
        if (const Position* position = parent->get<Position>()) parentProjected_ = position->projected;
}

void OffsetProjection::transform(const Point3& from, Point3& to) const {
    to.x = parentProjected_->x - from.x - offset.x;
    to.y = parentProjected_->y - from.y - offset.y;
    to.z = parentProjected_->z + from.z / 1000000;
}

// The same subtraction undoes itself: with the parent at 100 and no offset, 30 gives 70 and 70
// gives 30.
void OffsetProjection::reverse(Point from, Point3& to) const {
    to.x = parentProjected_->x - from.x - offset.x;
    to.y = parentProjected_->y - from.y - offset.y;
}
