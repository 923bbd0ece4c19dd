#include <gtest/gtest.h>

#include <bit>
#include <numeric>

#include "Scene.h"
#include "base/SimulationMath.h"
#include "moraki/AnimationEffects.h"
#include "moraki/TimeOut.h"
#include "moraki/UnitMovement.h"

// A lively scene that uses everything a battle does: walks around buildings, flights, bobbing, animations whose
// end moves somebody, jobs for later and random draws. Every position counts, bit for bit.
namespace {

struct Hash {
    std::uint64_t value = 14695981039346656037u;
    void add(double number) { value = (value ^ std::bit_cast<std::uint64_t>(number)) * 1099511628211u; }
};

struct Traits : UnitTraits {
    explicit Traits(double s) : speed_(s) {}
    double speed() const override { return speed_; }
    double standardAltitude() const override { return 3; }
    double speed_;
};

struct Play : Scene {
    Play() {
        auto grid = std::make_shared<PathGrid>();
        grid->bounds = {-23, 23, -23, 23};
        for (int x = -23; x <= 23; ++x)
            for (int y = -23; y <= 23; ++y) grid->weight(x, y) = (x & 7) < 4 && (y & 7) < 4 ? 40 : x % 5 == 0 ? 5 : 2;
        root->pathGrid = grid;
        random().seed = 123456;

        for (int i = 0; i < 40; ++i) {
            auto unit = ComponentProvider::createParentGameSprite(
                *root, {.point = somewhere(), .projection = ComponentProvider::PROJECTION_ISO});
            unit->add<Traits>(1 + random().nextDouble() * 5);
            UnitMovement& movement = i % 3 ? unit->add<UnitMovementWalk>() : unit->add<UnitMovementFly>();
            auto body = ComponentProvider::createGameSprite(
                *unit, 3, {.point = {50, 30, 1}, .projection = ComponentProvider::PROJECTION_OFFSET, .assetId = "b"});
            body->add<ActionAnimation>("body", 1, 5, 3);
            unit->init();
            if (i % 8 == 0) unit->install<CosVerticalAnimation>();
            send(movement);
            dance(*body, *unit);
            units.push_back(std::move(unit));
        }
    }
    PseudoRandomNumberGenerator& random() { return root->pseudoRandomGenerator; }
    Point3 somewhere() { return {random().nextDouble() * 40 - 20, random().nextDouble() * 40 - 20}; }

    // To one place after the other, sometimes with a rest.
    void send(UnitMovement& movement) {
        movement.moveToPoint(somewhere(), {.range = random().nextDouble()});
        movement.movementFinished.addOnce(this, [this, &movement](GameSprite&) {
            if (random().nextDouble() < 0.3)
                root->timeOut->addJobToTime(random().nextDouble() * 1000, [this, &movement] { send(movement); });
            else
                send(movement);
        });
    }
    // Each end of the animation turns the body by a random angle and nudges the unit.
    void dance(GameSprite& body, GameSprite& unit) {
        auto& animation = *body.get<ActionAnimation>();
        animation.animationFinished.add(this, [this, &body, &unit, &animation] {
            const double angle = random().nextDouble() * 2 * simulation::pi;
            body.matrix->rotate(angle);
            const Point3& at = *unit.position->point;
            const double back = simulation::atan2(at.y, at.x);
            unit.position->move(at.x - 0.01 * simulation::cos(back + angle), at.y - 0.01 * simulation::sin(back));
            animation.startAnimation();
        });
        animation.startAnimation();
    }

    std::vector<std::shared_ptr<GameSprite>> units;
};

}  // namespace

TEST(Scene, isTheSameOnEveryMachineBitForBit) {
    Play play;
    Hash hash;
    const int steps[] = {16, 17, 17, 1, 33, 0, 16, 250};
    for (int pass = 0; pass < 4000; ++pass) {
        play.run(1, steps[pass % 8]);
        for (const auto& unit : play.units) {
            const Point3 &point = *unit->position->point, &projected = *unit->position->projected;
            // Entity ids, which depend on the tests before, enter the depth only far behind the point.
            for (double number : {point.x, point.y, point.z, projected.x, projected.y}) hash.add(number);
            const RenderBounds& box = *unit->gameSpriteChildren()[0]->bounds;
            for (double number : {box.width, box.height}) hash.add(number);
        }
    }
    EXPECT_EQ(hash.value, 0u);
}
