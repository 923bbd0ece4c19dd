/*
 * Checks the particle manager that flies sprites from a start to a target, in a line or as a
 * projectile, and calls back on landing. Sky makes a city with such a manager and advances its
 * clock by one frame per pass, so the length of a flight can be counted in passes. Tested are the
 * arrival, the heading, a target that moves and a landing that ends the other flights.
 */
#include <gtest/gtest.h>

#include "../city/City.h"
#include "battle/ParticleManager.h"
#include "city/CanvasSprites.h"

namespace {

struct Sky : City {
    Sky() : City({.makeParticleManager = [] { return std::make_shared<ParticleManager>(); }}) {
        // 1000 / 60 / 16 is about 1.04, so a pass of 16 ms counts as a full frame of 16.67 ms.
        root->TIME_FACTOR = 1000.0 / 60 / 16;
    }
    ParticleManager& flights = *root->get<ParticleManager>();

    std::shared_ptr<GameSprite> at(const Point3& start) const {
        return CanvasSprites::add(*root, CanvasGameRoot::LAYER_MAIN,
                                  {.point = start, .projection = CanvasSprites::PROJECTION_ISO});
    }
    // A logical frame in each pass.
    void run(int passes) {
        for (int i = 0; i < passes; ++i) {
            clock.advance(16);
            root->update();
        }
    }
};

}  // namespace

TEST(Flight, arrivesExactlyOnItsTarget) {
    struct Case {
        const char* what;
        Point3 start, target;
        double speed;
        int passes;
    };
    // The clock cuts game time to whole milliseconds, so a pass may last a little less than a frame.
    const Case cases[] = {
        {"along an axis", {0, 0, 0}, {4, 0, 0}, 0.5, 8},
        {"the other axis alone", {1, 5, 2}, {1, 1, 0}, 0.5, 8},
        {"straight up a unit of height takes a frame", {0, 0, 0}, {0, 0, 3}, 9, 3},
        {"nowhere to go", {2, 2, 1}, {2, 2, 1}, 0.5, 1},
    };
    for (const Case& c : cases) {
        Sky sky;
        const auto line = sky.at(c.start), arc = sky.at(c.start);
        int landed = 0;
        sky.flights.pushLinearParticle(line, c.start, c.target, {.speed = c.speed}, [&] { ++landed; });
        sky.flights.pushProjectileParticle(arc, c.start, c.target, {.speed = c.speed}, [&] { ++landed; });
        sky.run(c.passes - 1);
        // At 0.5 per frame a way of 4 takes 8 passes, so nothing has landed after 7. Straight up,
        // one of the two flights is quicker and already down after 2 of the 3.
        const bool isVertical = c.start.x == c.target.x && c.start.y == c.target.y;
        EXPECT_EQ(landed, isVertical && c.passes > 1 ? 1 : 0) << c.what;
        sky.run(2);
        EXPECT_EQ(landed, 2) << c.what;
        EXPECT_EQ(*line->position->point, c.target) << c.what;
        EXPECT_EQ(*arc->position->point, c.target) << c.what;
    }
}

TEST(Flight, looksAheadFromItsFirstPictureOn) {
    Sky sky;
    const auto arrow = sky.at({0, 0, 1});
    sky.flights.pushProjectileParticle(arrow, {0, 0, 1}, {-6, 2, 1}, {.degree = 0.1, .rotate = true}, [] {});
    // Read before a single pass, so the rotation must have been set when the flight was pushed.
    const Matrix before = arrow->matrix->localMatrix();
    EXPECT_LT(before.a, -0.5) << "to the left";
    sky.run(1);
    EXPECT_NEAR(arrow->matrix->localMatrix().a, before.a, 0.01);
    EXPECT_NEAR(arrow->matrix->localMatrix().b, before.b, 0.01);
}

TEST(Flight, followsWhomItWasSentAfter) {
    Sky sky;
    const auto bomb = sky.at({0, 0, 0}), victim = sky.at({6, 0, 0});
    bool landed = false;
    sky.flights.pushProjectileParticle(bomb, {0, 0, 0}, {6, 0, 0}, {.speed = 0.5, .followSprite = victim},
                                       [&] { landed = true; });
    sky.run(5);
    // A way of 6 at 0.5 takes 12 passes, so the victim moves while the bomb is still flying.
    victim->position->move(7, 2);
    sky.run(10);
    EXPECT_TRUE(landed);
    EXPECT_EQ(*bomb->position->point, Point3(7, 2, 0));
}

TEST(Flight, mayEndAllOthersWhenItLands) {
    Sky sky;
    const auto first = sky.at({}), second = sky.at({}), third = sky.at({});
    int landed = 0;
    for (const auto& sprite : {first, second, third})
        sky.flights.pushLinearParticle(sprite, {}, {1, 0, 0}, {.speed = 0.5}, [&] {
            ++landed;
            // Ends the flights from inside a callback of the manager; the two others, with the
            // same way and speed, must not call back any more.
            sky.flights.reset();
        });
    sky.run(5);
    EXPECT_EQ(landed, 1);
    EXPECT_FALSE(third->isDestroyed()) << "it has landed, and belongs to whoever sent it";
    EXPECT_TRUE(first->isDestroyed() && second->isDestroyed());
}
