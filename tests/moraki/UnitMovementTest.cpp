/*
 * Sends a unit over an even grid and checks when it arrives, where it stops and what becomes of an
 * order that is replaced, cancelled or outlived by its unit. Field supplies the grid and puts
 * together a sprite from Traits, Body and the movement under test; the movement sets actions on
 * the Body and reports its end through movementFinished. Ways on foot are searched by a task in a
 * later pass, so a walker needs run() before it follows a new order. An order drops the listeners,
 * hence await() comes after moveToPoint().
 */
#include "moraki/UnitMovement.h"

#include <gtest/gtest.h>

#include "Scene.h"
#include "moraki/TaskQueue.h"

namespace {

// Draws nothing and just notes what the movement asks of it, for the tests to read.
struct Body : DirectedAnimation {
    void setAction(std::string_view name) override { action = name; }
    std::string_view actionName() const override { return action; }
    void turn(double, double) override { ++turns; }
    void faceTo(Point) override { facing = true; }
    std::string action = "Stand";
    int turns = 0;
    bool facing = false;
};
struct Traits : UnitTraits {
    double speed() const override { return 15; }  // a quarter of a cell each logical frame
    double standardAltitude() const override { return 3; }
};

// Time passes in logical frames, nearly.
struct Field : Scene {
    Field() {
        auto grid = std::make_shared<PathGrid>();
        grid->bounds = {-23, 23, -23, 23};
        for (int x = -23; x <= 23; ++x)
            for (int y = -23; y <= 23; ++y) grid->weight(x, y) = 2;
        root->pathGrid = grid;
    }
    // Traits and Body are there before the movement is added and the sprite set up. A second call
    // replaces sprite and body, so references to the earlier movement should no longer be used.
    template <class Movement>
    Movement& unit(const Point3& point) {
        sprite = ComponentProvider::createParentGameSprite(*root, {.point = point});
        sprite->add<Traits>();
        body = &sprite->add<Body>();
        auto& movement = sprite->add<Movement>();
        sprite->init();
        movement.movementFinished.add(this, [this](GameSprite&) { ++arrivals; });
        return movement;
    }
    // After an order, which forgets who waits.
    void await(UnitMovement& movement) {
        movement.movementFinished.add(this, [this](GameSprite&) { ++arrivals; });
    }
    const Point3& place() const { return *sprite->position->point; }

    std::shared_ptr<GameSprite> sprite;
    // Belongs to the sprite and is good only as long as that lives.
    Body* body = nullptr;
    int arrivals = 0;
};

}  // namespace

TEST(UnitMovement, walksToThePointAndStops) {
    Field field;
    auto& walk = field.unit<UnitMovementWalk>({0.5, 0.5});
    walk.moveToPoint({1.5, 0.5});
    field.await(walk);
    // Nine frames of a quarter cell would be 2.25 cells, more than twice the way, so the last step
    // has to be cut short.
    field.run(3, 50);  // three logical frames each
    EXPECT_EQ(field.place().x, 1.5) << "it never goes beyond";
    EXPECT_EQ(field.arrivals, 1);
    EXPECT_EQ(field.body->action, "Stand");
    EXPECT_FALSE(walk.isEnabled());
}

TEST(UnitMovement, stopsWithinRangeOfATargetThatMoves) {
    Field field;
    auto& walk = field.unit<UnitMovementWalk>({0.5, 0.5});
    auto prey = std::make_shared<Point3>(10.5, 0.5);
    walk.moveToPoint(*prey, {.range = 2, .generalTarget = prey});
    field.await(walk);
    // At most 3.84 frames of walking, less than one cell, while the target is ten away.
    field.run(4);
    EXPECT_EQ(field.arrivals, 0);
    // Wherever the unit is by now, between 0.5 and 1.5, this is within the range of 2. The
    // movement sees the change because it shares the point.
    prey->x = 2.5;
    field.run();
    EXPECT_EQ(field.arrivals, 1);
    EXPECT_TRUE(field.body->facing);
    EXPECT_EQ(field.body->action, "Move") << "the listener chooses what comes now";
}

TEST(UnitMovement, goesOnUntilTheNewWayIsKnown) {
    Field field;
    auto& walk = field.unit<UnitMovementWalk>({0.5, 0.5});
    walk.moveToPoint({9.5, 0.5});
    field.run(2);
    walk.moveToPoint({0.5, 9.5}, {.clearExisting = false});
    // The search has not run yet, so the old way still counts.
    EXPECT_EQ(walk.waypoints().front(), Point3(9.5, 0.5));
    field.run();
    EXPECT_EQ(walk.waypoints().front(), Point3(0.5, 9.5));

    walk.moveToPoint({9.5, 0.5});
    // With true the waiting search goes too, which leaves the queue empty.
    walk.clearWaypoint(true);
    EXPECT_TRUE(field.root->taskQueue->isEmpty());
    walk.moveToPoint({9.5, 0.5});
    walk.clearWaypoint();
    field.run();
    EXPECT_TRUE(walk.isEnabled()) << "a search that is not cancelled still sets it going";

    walk.moveToPoint({9.5, 0.5});
    // Keeps the movement alive beyond its unit, whose search is still waiting when the unit goes.
    const auto held = hold(&walk);
    field.sprite->destroy();
    field.run();
    held->moveToPoint({1, 1});
    held->clearWaypoint(true);
    EXPECT_TRUE(held->waypoints().empty()) << "its unit has gone";
}

TEST(UnitMovement, eachKindInItsOwnWay) {
    Field field;
    auto& fly = field.unit<UnitMovementFly>({0, 0});
    // The unit was put on the ground, and its Traits lift it to their altitude.
    EXPECT_EQ(field.place().z, 3);
    fly.moveToSquare(4, 6, 3, {5, 7}, std::make_shared<Point3>(5, 7), 0);
    // The way is about 7.2 cells or 29 frames, and 60 passes are over 57.
    field.run(60);
    EXPECT_EQ(field.place(), Point3(4, 6, 3));
    fly.moveToPoint({9, 6});
    // A flyer needs no search: the new target replaces the old at once, even when asked to keep
    // it.
    fly.moveToPoint({4, 9}, {.clearExisting = false});
    EXPECT_EQ(fly.waypoints(), std::vector{Point3(4, 9, 3)}) << "straight to the new target";

    auto& standing = field.unit<UnitMovementStanding>({0, 0});
    standing.moveToPoint({5, 5});
    standing.setWaypoints({{5, 5}});
    field.run(5);
    EXPECT_EQ(field.place(), Point3(0, 0));
}
