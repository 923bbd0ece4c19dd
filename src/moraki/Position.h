#pragma once

#include <memory>

#include "moraki/Component.h"
#include "moraki/Point3.h"
#include "moraki/Projection.h"

class GameSprite;

// Where a sprite stands. Whoever changes `point` itself calls refreshPosition() afterwards; the move
// functions do it. A sprite's children move along.
class Position : public Attribute {
public:
    static constexpr ComponentKey<Position> key{"Position"};
    // The very object is kept, so that others can follow the sprite.
    explicit Position(std::shared_ptr<Point3> where) : point(std::move(where)) {}
    explicit Position(const Point3& where = {}) : Position(std::make_shared<Point3>(where)) {}

    void bind() override;
    void config() override;
    void destroy() override;

    virtual void refreshPosition();
    void move(double x, double y);
    void move3(double x, double y, double z);
    void movePoint(Point target) { move(target.x, target.y); }

    const std::shared_ptr<Point3> point;
    const std::shared_ptr<Point3> projected = std::make_shared<Point3>();  // on the canvas; z is the depth

protected:
    const BaseProjection* projection = nullptr;
    GameSprite* ownerSprite = nullptr;
};
