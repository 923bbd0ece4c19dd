/*
 * Plays a seeded battle of forty units on a driven clock and folds the exact bits of their places
 * into one number, so that whole runs can be compared at once. The constructor of Play sets the
 * scene up, and then listeners keep it going: an arrival orders the next way, and the end of an
 * animation starts it again. Walks, rests and turns draw from the root's one generator, so a
 * change in the order of events shifts what is drawn afterwards. The tests compare that number
 * with a fixed one, between threads, with and without pictures, and between a recorded run and its
 * replay.
 */
#include <gtest/gtest.h>

#include <bit>
#include <thread>
#include <vector>

#include "Scene.h"
#include "base/SimulationMath.h"
#include "moraki/AnimationEffects.h"
#include "moraki/TimeOut.h"
#include "moraki/UnitMovement.h"

// A lively scene that uses everything a battle does: walks around buildings, flights, bobbing, animations
// whose end moves somebody, jobs for later and random draws. Every position counts, bit for bit.
namespace {

// The scheme of FNV-1a, but with a whole 64-bit word at each step instead of a byte. It takes in
// the bit pattern and not the value, so 0.0 and -0.0 differ, and so do numbers that part in their
// last bit. The order of the calls counts too.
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
    explicit Play(SceneOptions options = {}) : Scene(std::move(options)) {
        auto grid = std::make_shared<PathGrid>();
        grid->bounds = {-23, 23, -23, 23};
        // Blocks of 4 by 4 cells with weight 40 repeat every 8 cells. The mask keeps the pattern
        // even below zero: -8 & 7 is 0 and -1 & 7 is 7.
        for (int x = -23; x <= 23; ++x)
            for (int y = -23; y <= 23; ++y)
                grid->weight(x, y) = (x & 7) < 4 && (y & 7) < 4 ? 40 : x % 5 == 0 ? 5 : 2;
        root->pathGrid = grid;
        // Must come before the first draw below, as start places, speeds and targets all follow
        // from it.
        random().seed = 123456;

        // Units 0, 3, 6 and so on fly, the others walk. Units 0, 8, 16, 24 and 32 bob as well, of
        // which 0 and 24 are flyers.
        for (int i = 0; i < 40; ++i) {
            auto unit = ComponentProvider::createParentGameSprite(
                *root, {.point = somewhere(), .projection = ComponentProvider::PROJECTION_ISO});
            unit->add<Traits>(1 + random().nextDouble() * 5);
            UnitMovement& movement = i % 3 ? unit->add<UnitMovementWalk>() : unit->add<UnitMovementFly>();
            auto body = ComponentProvider::createGameSprite(
                *unit, 3,
                {.point = {50, 30, 1}, .projection = ComponentProvider::PROJECTION_OFFSET, .assetId = "b"});
            body->add<ActionAnimation>("body", 1, 5, 3);
            unit->init();
            if (i % 8 == 0) unit->install<CosVerticalAnimation>();
            send(movement);
            dance(*body, *unit);
            units.push_back(std::move(unit));
        }
    }
    PseudoRandomNumberGenerator& random() { return root->pseudoRandomGenerator; }
    // Inside braces the draws go from left to right, x before y. As arguments in parentheses their
    // order would be up to the compiler, and the hash with it.
    Point3 somewhere() { return {random().nextDouble() * 40 - 20, random().nextDouble() * 40 - 20}; }

    // To one place after the other, sometimes with a rest.
    void send(UnitMovement& movement) {
        const Point3 target = somewhere();
        movement.moveToPoint(target, {.range = random().nextDouble()});
        // Added after the order, because an order forgets the listeners from before. It serves one
        // arrival, and the next send() adds a new one.
        movement.movementFinished.addOnce(this, [this, &movement](GameSprite&) {
            ++arrivals;
            // The second draw happens only for those who rest, so one different outcome here
            // changes all later numbers.
            if (random().nextDouble() < 0.3)
                root->timeOut->addJobToTime(random().nextDouble() * 1000,
                                            [this, &movement] { send(movement); });
            else
                send(movement);
        });
    }
    // Each end of the animation turns the body by a random angle and nudges the unit.
    void dance(GameSprite& body, GameSprite& unit) {
        auto& animation = *body.get<ActionAnimation>();
        // Unlike the listener in send() this one stays, so that starting the animation again is
        // enough to keep the dance going.
        animation.animationFinished.add(this, [this, &body, &unit, &animation] {
            const double angle = random().nextDouble() * 2 * simulation::pi;
            body.matrix->rotate(angle);
            const Point3& at = *unit.position->point;
            // The functions of simulation and not those of std, whose last bits may differ from
            // one standard library to another.
            const double back = simulation::atan2(at.y, at.x);
            unit.position->move(at.x - 0.01 * simulation::cos(back + angle),
                                at.y - 0.01 * simulation::sin(back));
            animation.startAnimation();
        });
        animation.startAnimation();
    }

    // Entity ids would only show in the depth, and depend on the tests before.
    void addPlacesTo(Hash& hash) const {
        for (const auto& unit : units) {
            const Point3 &point = *unit->position->point, &projected = *unit->position->projected;
            for (double number : {point.x, point.y, point.z, projected.x, projected.y}) hash.add(number);
        }
    }
    // The first child is the body from the constructor. Its box changes with the turns of dance(),
    // but also with the size of its picture, so runs without pictures are compared by
    // addPlacesTo() alone.
    void addTo(Hash& hash) const {
        addPlacesTo(hash);
        for (const auto& unit : units) {
            const RenderBounds& box = *unit->gameSpriteChildren()[0]->bounds;
            hash.add(box.width), hash.add(box.height);
        }
    }

    std::vector<std::shared_ptr<GameSprite>> units;
    int arrivals = 0;
};

}  // namespace

TEST(Scene, isTheSameOnEveryMachineBitForBit) {
    Play play;
    Hash hash;
    // Eight passes make 350 ms, so 4000 passes are 175 seconds of battle. The 0 is a pass in which
    // no time goes by, the 250 a long stall of 15 logical frames.
    const int steps[] = {16, 17, 17, 1, 33, 0, 16, 250};
    for (int pass = 0; pass < 4000; ++pass) {
        play.run(1, steps[pass % 8]);
        play.addTo(hash);
    }
    // Guards against a hash that stays the same because hardly anything happened.
    EXPECT_GT(play.arrivals, 500);
    // With GCC and Clang, with and without optimisation.
    EXPECT_EQ(hash.value, 8678768560810044724u);
}

TEST(Scene, isNotDisturbedByOthers) {
    const auto played = [](std::uint64_t& result) {
        Play play;
        Hash hash;
        for (int pass = 0; pass < 500; ++pass) {
            play.run();
            play.addPlacesTo(hash);
        }
        result = hash.value;
    };
    std::uint64_t alone = 0, results[4];
    played(alone);
    std::vector<std::jthread> threads;
    for (std::uint64_t& result : results) threads.emplace_back(played, std::ref(result));
    // Destroying a jthread joins it, so all results are written before they are read.
    threads.clear();
    for (const std::uint64_t result : results) EXPECT_EQ(result, alone);
}

TEST(Scene, goesTheSameWayWithoutPictures) {
    const auto played = [](SceneOptions options) {
        Play play(std::move(options));
        Hash hash;
        for (int pass = 0; pass < 1000; ++pass) {
            play.run();
            play.addPlacesTo(hash);
        }
        return hash.value;
    };
    EXPECT_EQ(played({}), played({.atlasReference = [](const std::string&) { return nullptr; }}));
}

TEST(Scene, repeatsItselfFromTheRecordOfItsSteps) {
    constexpr int passes = 1000;
    std::vector<DeltaTimePack> packs;
    Hash live, replayed;
    {
        Play play;
        auto clock = std::make_shared<RecordedFpsSync>(60, *play.root);
        clock->notifier.add(&packs, [&](int index, const Bytes& pack) { packs.push_back({index, pack}); });
        play.root->useSync(clock);
        clock->init();
        clock->update();
        // The squares give uneven steps, 0, 1, 4, 9, 16, 25, 36, 49, 4 and so on, so that a replay
        // with even steps would not match.
        for (int pass = 0; pass < passes; ++pass) play.run(1, pass * pass % 60);
        // Has to come before the scene ends, so that the steps collected since the last pack reach
        // packs too.
        clock->deflateAndFlushCollectedData();
        play.addTo(live);
    }
    Play play;
    auto clock = std::make_shared<ReplayFpsSync>(60, *play.root);
    clock->setDeltaTimeVector(packs);
    play.root->useSync(clock);
    // The scene's constructor has already updated the root, so the count for the loop below starts
    // afresh. The driven clock is not advanced here: the lengths of the steps have to come from
    // the packs.
    play.root->frameNum = 0;
    clock->update();
    while (play.root->frameNum <= passes) play.root->update();
    play.addTo(replayed);
    EXPECT_EQ(live.value, replayed.value);
}
