#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "base/SimulationSignal.h"
#include "moraki/Animation.h"
#include "moraki/Component.h"
#include "moraki/PathFinder.h"
#include "moraki/Point3.h"

class GameRoot;
class GameSprite;
class Position;

// What a movement needs of the other components of its unit.

// An animation with named actions and directions.
class DirectedAnimation : public Animation {
public:
    virtual void setAction(std::string_view name) = 0;
    virtual std::string_view actionName() const = 0;
    virtual void turn(double x, double y) = 0;  // towards a direction of the world
    virtual void faceTo(Point point) = 0;
};
// The unit's definition.
class UnitTraits : public Attribute {
public:
    static constexpr ComponentKey<UnitTraits> key{"UnitData"};
    virtual double speed() const = 0;             // grid units a second
    virtual double standardAltitude() const = 0;  // 0 on foot
};
// What fights.
class Fighter : public Attribute {
public:
    static constexpr ComponentKey<Fighter> key{"Combatant"};
    virtual double movementSpeed() const = 0;  // grid units a logical frame, at this moment
};

// Carries out where a unit is told to go. This base knows waypoints but no way to get any.
class UnitMovement : public Behavior {
public:
    static constexpr ComponentKey<UnitMovement> key{"UnitMovement"};

    // To a point, or until the unit is within `range` of the general target: the point itself if there is
    // none. The general target may move. With `clearExisting` off the unit goes on with what it does until it
    // has its way.
    struct Order {
        double range = 0;
        bool clearExisting = true;
        std::shared_ptr<const Point3> generalTarget = {};
    };
    virtual void moveToPoint(const Point3& target, const Order& order);
    void moveToPoint(const Point3& target) { moveToPoint(target, Order{}); }
    // To a building's square, whose low corner is (x, y).
    virtual void moveToSquare(int x, int y, int baseSize, Point innerTarget,
                              std::shared_ptr<const Point3> rangeTarget, double range = 0);

    virtual void addWaypoint(const Point3& point);
    // Stands still and forgets who waits. A search that is under way still sets the unit going, unless
    // `wild`.
    virtual void clearWaypoint(bool wild = false);
    virtual void setWaypoints(std::vector<Point3> points);
    const std::vector<Point3>& waypoints() const { return waypoints_; }

    // The unit has arrived, or is near enough. Does not come after a clear.
    SimulationSignal<GameSprite&> movementFinished;

    void bind() override;
    void config() override;
    void update() override { disable(); }
    void destroy() override;

protected:
    void aimAt(std::shared_ptr<const Point3> target, double range);
    void act(std::string_view action);

    GameRoot* canvasRoot_ = nullptr;
    GameSprite* unitSprite_ = nullptr;
    Position* ownerPosition_ = nullptr;
    DirectedAnimation* unitAnimation_ = nullptr;  // these two may be missing
    const UnitTraits* unitData_ = nullptr;

    std::vector<Point3> waypoints_;  // the next one first
    double rangeSquare_ = 0;         // 0: goes all the way
    std::shared_ptr<const Point3> generalTarget_;
    bool directionPending_ = true;
};

// Ignores every order.
class UnitMovementStanding : public UnitMovement {
public:
    void addWaypoint(const Point3&) override {}
    void clearWaypoint(bool = false) override {}
    void setWaypoints(std::vector<Point3>) override {}
};

// Walks around what stands in the way.
class UnitMovementWalk : public UnitMovement {
public:
    using UnitMovement::moveToPoint;
    void moveToPoint(const Point3& target, const Order& order) override;
    void moveToSquare(int x, int y, int baseSize, Point innerTarget,
                      std::shared_ptr<const Point3> rangeTarget, double range = 0) override;
    void clearWaypoint(bool wild = false) override;

    // The search that is under way. Whoever gives a new order without clearing takes it out of the task queue
    // first.
    const std::shared_ptr<AreaPathFinder>& path() const { return path_; }

    void bind() override;
    void update() override;

private:
    IntPoint cell() const;
    void look(std::shared_ptr<AreaPathFinder> search);

    const Fighter* fighter_ = nullptr;
    double speedIdle_ = 0;
    std::shared_ptr<AreaPathFinder> path_;
};

// Flies straight on.
class UnitMovementFly : public UnitMovementWalk {
public:
    using UnitMovement::moveToPoint;
    void moveToPoint(const Point3& target, const Order& order) override;
    void moveToPointWithZ(const Point3& target, const Order& order);
    void moveToSquare(int x, int y, int baseSize, Point innerTarget,
                      std::shared_ptr<const Point3> rangeTarget, double range = 0) override;
    void config() override;

private:
    double altitude() const;
};
