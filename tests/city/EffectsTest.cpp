/*
 * Checks what a scene shows and sounds like beyond its plain buildings: flying rewards, turning
 * pictures, volumes, the shaking camera, particles, health bars and trails. The tests set
 * something off in a City, let passes go by and then look at counters, sprites or emitters. Puppet
 * is a city with one animated figure, Ears notes sounds in place of playing them, and Fighting
 * gives a building its health. Time moves by the test's hand alone, so many counts can be exact.
 */
#include "City.h"
#include "city/BattleParts.h"
#include "city/BuildingAI.h"
#include "city/Earthquake.h"
#include "city/Emissions.h"
#include "city/MorakiNotifier.h"
#include "city/SoundPlayer.h"
#include "city/Trails.h"
#include "city/TurretAnimation.h"
#include "city/UnitAnimation.h"
#include "state/InterfaceEvents.h"

TEST(Rewards, flyToTheirCounters) {
    City city;
    const auto mine = city.record(BuildingTypeInfo::RESOURCE_PRODUCER, 2, 2);
    city.show();
    city.core.screenLayout().resourceBarPoint = {0.9, 0.1};
    int& gold = city.count(UIAnimationEvent::RESOURCE_ANIMATED);
    int& experience = city.count(UIAnimationEvent::XP_ANIMATED);
    mine->unharvestedResource = 1000;
    city.user().totalResourceCapacity = 5000;
    // The 1000 gold fly as 13 pieces and the 100 experience as 50, with one event for each piece
    // that arrives. After one second no gold has arrived; after ten all of it has.
    city.core.harvestResources(mine->instanceId);
    city.core.harvestExperience(mine->instanceId, 100);
    city.play(1);
    EXPECT_EQ(gold, 0);
    city.play(9);
    EXPECT_EQ(gold, 13);
    EXPECT_EQ(experience, 50);

    city.core.gainResource(8);
    city.play(1.5);
    // Makes a new city 1.5 seconds into the flight of eight more pieces. They have to be counted
    // all the same, giving 21.
    city.core.createCity();
    EXPECT_EQ(gold, 13 + 8) << "also those that the next city swept away";
}

// --- Pictures that turn

TEST(Directions, lookWhereAUnitGoes) {
    // What is expected of a way (x, y) among six and among eight directions. With eight, a step is
    // 45 degrees: (1, 1) is 0, (1, 0) is 1, (1, -1) is 2. With six, (1, 1) lies right on a border,
    // so a y of 1.0001 tips it from 0 to 5. No way at all counts like (0, -1).
    struct Case {
        double x, y;
        int six, eight;
    };
    for (const Case& c : {Case{1, 1, 0, 0},
                          {1, 1.0001, 5, 0},
                          {1, 0, 0, 1},
                          {1, -1, 1, 2},
                          {0, -1, 2, 3},
                          {-1, -1, 3, 4},
                          {-1, 0, 3, 5},
                          {-1, 1, 4, 6},
                          {0, 1, 5, 7},
                          {0, 0, 2, 3}}) {
        EXPECT_EQ(Directions::six.towards(c.x, c.y), c.six) << c.x << "," << c.y;
        EXPECT_EQ(Directions::eight.towards(c.x, c.y), c.eight) << c.x << "," << c.y;
    }
}

namespace {

// The animation sits on a parent sprite and changes the picture of its child, body. Pictures are
// named after part, direction and frame, as in Man-d1-f3. Each frame of Hit has a signal that adds
// its index to entered.
struct Puppet : City {
    Puppet() {
        auto hit = std::make_shared<Action>(
            "Hit", 2, std::vector<ActionFrame>{{.index = 3}, {.index = 4}, {.index = 5}, {.index = 6}},
            Action::Options{.loop = false});
        for (ActionFrame& frame : hit->frames) {
            frame.action = std::make_shared<SimulationSignal<>>();
            frame.action->add(this, [this, index = frame.index] { entered += std::to_string(index); });
        }
        sprite = ComponentProvider::createParentGameSprite(*root, {});
        animation = &sprite->add<UnitAnimation>(
            Directions::six,
            UnitAnimation::Actions{
                std::make_shared<Action>("Stand", 10, std::vector<ActionFrame>{{.index = 0}}), hit,
                std::make_shared<Action>("Still", 0, std::vector<ActionFrame>{{.index = 1}, {.index = 2}})});
        sprite->init();
        body = ComponentProvider::createGameSprite(*sprite, 3, {.assetId = "Man-d0-f0"});
        body->init();
        animation->addPart(*body, "Man");
    }
    std::string picture() const { return body->view->reference()->name; }

    std::string entered;
    std::shared_ptr<GameSprite> sprite, body;
    UnitAnimation* animation;
};

}  // namespace

TEST(UnitAnimation, announcesEachFrameAndEndsStanding) {
    Puppet man;
    // Direction 4 has no pictures of its own: it shows those of direction 1 with the u range
    // reversed.
    man.animation->setDirection(4);
    man.animation->setAction("Hit");
    EXPECT_EQ(man.picture(), "Man-d1-f3");
    EXPECT_LT(man.body->view->reference()->uMax, man.body->view->reference()->uMin) << "in a mirror";
    // One step of 100 ms passes two frame changes. Both 4 and 5 are announced, not just the last;
    // 3, shown by setAction itself, is not among them.
    man.clock.advance(100);
    man.root->update();
    EXPECT_EQ(man.entered, "45") << "a long pass leaves none out";
    // Hit does not loop: after frame 6 the figure returns to Stand, whose single frame needs no
    // more passes, so the animation is switched off.
    man.play(0.2);
    EXPECT_EQ(man.entered, "456");
    EXPECT_EQ(man.picture(), "Man-d1-f0");
    EXPECT_FALSE(man.animation->isEnabled());

    man.animation->setAction("Still");
    man.play(0.1);
    EXPECT_TRUE(man.animation->isEnabled()) << "frames without length do not hang the scene";
}

TEST(Turret, turnsTheShortWay) {
    // Sixteen directions of 22.5 degrees: from (1, 1) to (0, 1) are 45 degrees, so 2 steps, and 90
    // more to (-1, 0) make 6.
    for (const auto& [way, direction] : {std::pair{Point{1, 1}, 0},
                                         {Point{0, 1}, 2},
                                         {Point{-1, 0}, 6},
                                         {Point{0, -1}, 10},
                                         {Point{1, 0}, 14}})
        EXPECT_EQ(TurretAnimation::directionOf(way), direction);

    City city;
    city.record(BuildingTypeInfo::TOWER, 0, 0)->towerType = city.domain.getTowerType(TowerTypeInfo::QUAKE);
    city.show();
    GameSprite& tower = city.building(city.state.basic.buildings[0]);
    tower.remove<BuildingAI>();
    TurretAnimation& turret = *tower.get<TurretAnimation>();
    std::string seen;
    turret.turnFinished.add(&seen, [&] { seen += "end"; });
    // Sets the turret to one direction, sends it to another and writes down each new direction
    // until the end is announced. The end has to come in a later pass than the last step: the loop
    // stops as soon as it sees the end, and a direction reached in that same pass would be left
    // out.
    const auto turn = [&](int from, int to) {
        turret.setDirection(from);
        turret.changeDirection(to);
        // Drops an end announced before the passes begin; even a turn from 5 to 5 has to announce
        // one later.
        seen.clear();
        for (int last = from; seen.find("end") == std::string::npos; city.run())
            if (turret.direction() != last) seen += std::to_string(last = turret.direction()) + " ";
        return seen;
    };
    EXPECT_EQ(turn(0, 3), "1 2 3 end");
    // From 1 down to 14 by way of 0 are 3 steps; the way up would take 13.
    EXPECT_EQ(turn(1, 14), "0 15 14 end");
    EXPECT_EQ(turn(5, 5), "end");
}

// --- Sound and shake

namespace {

// Keeps a channel for each sound asked for, in the order of the calls. The player changes volumes
// later through the same channels, so a test can read the present ones.
struct Ears : CanvasSound {
    struct Heard : Channel {
        std::string id;
        double volume = 0;
        bool plays = true;
        void setVolume(double v) override { volume = v; }
        void stop() override { plays = false; }
        bool isPlaying() const override { return plays; }
    };
    std::shared_ptr<Channel> play(std::string_view id, double volume, bool) override {
        heard.push_back(std::make_shared<Heard>());
        heard.back()->id = id;
        heard.back()->volume = volume;
        return heard.back();
    }
    std::vector<std::shared_ptr<Heard>> heard;
};

}  // namespace

TEST(SoundPlayer, followsCameraAndSwitch) {
    City city;
    auto ears = std::make_shared<Ears>();
    SoundPlayer& player = city.root->install<SoundPlayer>(*ears);
    auto far = ComponentProvider::createGameSprite(*city.root, 3, {.point = {-2000, 0}, .assetId = "tree"});
    far->init();
    city.root->viewport->zoomFixed(1);
    city.run(2);

    player.play(SceneSound::HIT_NORMAL);
    player.play(SceneSound::TAP);
    const auto flame = player.play(SceneSound::FLAME, far.get());
    ASSERT_EQ(ears->heard.size(), 3u);
    EXPECT_EQ(ears->heard[0]->id.substr(0, 13), "s_hit_normal_");
    const auto volumes = [&] {
        return std::array{ears->heard[0]->volume, ears->heard[1]->volume, ears->heard[2]->volume};
    };
    // In order of play: the hit is silent, the tap has full volume, and the flame on the far tree
    // is down to 0.3.
    EXPECT_EQ(volumes(), (std::array{0.0, 1.0, 0.3}));
    far->position->move(0, 0);
    city.run(25);
    EXPECT_EQ(volumes(), (std::array{0.0, 1.0, 1.0}));
    player.setSfxEnabled(false);
    city.run(25);
    EXPECT_EQ(volumes(), (std::array{0.0, 0.0, 0.0}));
    flame->stopSound();
    EXPECT_FALSE(ears->heard[2]->plays);
    EXPECT_EQ(SoundPlayer::allIds().size(), 78u);
}

TEST(Earthquake, shakesAndEnds) {
    City city;
    city.root->viewport->zoomFixed(1);
    city.run(2);
    const Rect before = city.root->viewport->rect();
    const int& vibrations = city.count(VibrationEvent::VIBRATE);
    // Half a second is 30 passes. After 29 passes, about 483 ms, the shaking must still go on;
    // after 32, about 533 ms, it must be over.
    city.root->earthquake->startEarthquakeSecond(0.5);
    EXPECT_EQ(vibrations, 1);
    double farthest = 0;
    for (int i = 0; i < 29; ++i) {
        city.run();
        farthest = std::max(farthest, std::abs(city.root->viewport->rect().x - before.x));
        EXPECT_TRUE(city.root->earthquake->isEnabled());
    }
    city.run(3);
    EXPECT_FALSE(city.root->earthquake->isEnabled());
    EXPECT_GT(farthest, 4);
    EXPECT_LE(farthest, 20);
    EXPECT_LE(std::abs(city.root->viewport->rect().x - before.x), 4);
}

TEST(Earthquake, leavesTheCameraToThePlayer) {
    City city;
    Viewport& camera = *city.root->viewport;
    camera.zoomFixed(1);
    city.run(2);
    const Rect before = camera.rect();
    city.root->earthquake->startEarthquake();
    for (int i = 0; i < 60; ++i) {
        // 60 passes of 5 make 300. The shaking is laid over this movement and may neither undo it
        // nor add up, so the camera ends within 15 of it.
        camera.moveTo(camera.rect().x + 5, camera.rect().y);  // a flick coasts
        city.run();
    }
    EXPECT_TRUE(city.root->earthquake->isEnabled());
    city.root->earthquake->endEarthquake();
    EXPECT_NEAR(camera.rect().x - before.x, 300, 15);
    EXPECT_NEAR(camera.rect().y, before.y, 10);
}

// --- Particles

TEST(Particles, onlyFlameJetsHaveToShare) {
    City city;
    city.show();
    std::vector<std::shared_ptr<ParticleEmitter>> jets, fires;
    for (int i = 0; i < 20; ++i) {
        // The 20 jets together stop at 100 flames, 5 each on average. The 20 fires beside them go
        // past 500, so that limit does not bind them.
        jets.push_back(city.root->emitter->emit(Emissions::flameJet(0, 1), {}));
        fires.push_back(city.root->emitter->emit(Emissions::burning(4), {}));
    }
    city.play(2);
    const auto flames = [](const auto& emitters) {
        std::size_t all = 0;
        for (const auto& emitter : emitters) all += emitter->particleCount();
        return all;
    };
    EXPECT_EQ(flames(jets), 100u);
    EXPECT_GT(flames(fires), 500u);
}

TEST(Particles, comeWhenTheyAreDueAndMayBeginAgain) {
    City city;
    city.show();
    const auto trail = city.root->emitter->emit(Emissions::fireBombTrail(CanvasGameRoot::LAYER_MAIN), {});
    // Stopped before its first pass, the trail still puts out what is due in it. These particles
    // live out their time before isOver is true.
    trail->stopEmittion();
    city.run(2);
    EXPECT_EQ(trail->particleCount(), 2u) << "those of the pass in which it was stopped";
    city.play(2);
    EXPECT_TRUE(trail->isOver());
    city.root->emitter->startEmittion(trail, {});
    city.play(0.5);
    EXPECT_GT(trail->particleCount(), 40u);

    const auto healed = ComponentProvider::createParentGameSprite(*city.root, {});
    healed->init();
    const auto sparks = city.root->emitter->emit(Emissions::heal(), {}, healed.get());
    // The sprite goes before the emitter has had a pass, and the emitter has to end with it.
    healed->destroy();
    city.run();
    EXPECT_TRUE(sparks->isOver()) << "whoever was healed has gone";
}

// --- In a battle

namespace {

struct Fighting : BaseCombatant {
    double movementSpeed() const override { return 0; }
};

}  // namespace

TEST(HealthBar, isThereAsLongAsSomebodyIsHurt) {
    City city;
    const auto mine = city.record(BuildingTypeInfo::RESOURCE_PRODUCER, 2, 2);
    city.show(CanvasMode::VISIT);
    GameSprite& building = city.building(mine);
    auto& fighter = building.add<Fighting>();
    fighter.maxHealthPoint = 200;
    building.init();
    BuildingViewManager& view = *building.get<BuildingViewManager>();
    // Looks for the bar anew on each call, since a refresh may add or remove it, and gives null
    // when there is none. The bar sits two levels below the building.
    const auto fill = [&]() -> const GameSprite* {
        for (const GameSprite* part : building.gameSpriteChildren())
            for (const GameSprite* bar : part->gameSpriteChildren())
                if (bar->view->assetId == "hbar_mor_fg") return bar;
        return nullptr;
    };
    // Whole, hurt and whole again: 50 of 200 is a quarter, so the bar is scaled to 0.25, and at
    // 200 it is gone.
    for (double health : {200.0, 50.0, 200.0}) {
        fighter.healthPoint = health;
        view.refreshHealthBarRatio();
        ASSERT_EQ(fill() != nullptr, health < 200);
        if (fill()) {
            EXPECT_EQ(fill()->matrix->localMatrix().a, 0.25);
        }
    }
    int& crystals = city.count(UIAnimationEvent::RESOURCE_ANIMATED);
    fighter.died = true;
    view.destroyedState();
    view.buildingDestroyAnimations(1000);
    // Removed right after its destruction has begun, with the crystals still to arrive.
    city.core.removeBuilding(mine->instanceId);
    city.play(10);
    EXPECT_EQ(crystals, 5) << "they fly on without the building";
}

TEST(Trails, useTheirPuffsAgain) {
    City city;
    city.show();
    const auto& seen = city.root->layers[CanvasGameRoot::LAYER_MAIN]->allChildren();
    const std::size_t before = seen.size(), entities = city.root->children().size();
    // Of 120 traces asked for at once, 100 are shown; twelve passes, 200 ms, later they are gone.
    for (int i = 0; i < 120; ++i) city.root->trails->newTrace(Trail::ARROW, {1, 2, 3}, 0.5);
    EXPECT_EQ(seen.size(), before + 100);
    city.run(12);
    EXPECT_EQ(seen.size(), before);
    city.root->trails->newTrace(Trail::ARROW, {4, 5, 6}, 1);
    ASSERT_EQ(seen.size(), before + 1);
    EXPECT_EQ(*seen.back()->position->point, Point3(4, 5, 6));
    // The puff takes the new angle 1. Adding it to an old 0.5 would give cos(1.5).
    EXPECT_NEAR(seen.back()->matrix->localMatrix().a, std::cos(1), 1e-9) << "turned anew, not further";
    // The number of entities was taken before the first trace, so the next city must not keep any
    // puffs.
    city.show();
    EXPECT_EQ(city.root->children().size(), entities);
}
