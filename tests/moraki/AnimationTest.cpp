/*
 * Checks picture animations, fades, transforms and particle emitters by running a scene pass by
 * pass and comparing what is shown with exact expectations. The animation tests use Stage, whose
 * clock makes each pass one logical frame, so durations can be counted in passes. The emitter
 * tests run on the scene's own clock, because sparks are born and die by time. Several tests
 * destroy sprites or start new animations from within a callback, when the animation concerned is
 * still at work.
 */
#include "moraki/Animation.h"

#include <gtest/gtest.h>

#include "Scene.h"
#include "moraki/AnimationEffects.h"
#include "moraki/ParticleEmitter.h"

namespace {

// Passes of exactly one logical frame each.
struct Exact : FpsSync {
    using FpsSync::FpsSync;
    bool update() override {
        // Has to come first: it sets precise from the elapsed time, and the line after it replaces
        // that.
        FpsSync::update();
        precise = 1;
        return true;
    }
};
struct Stage : Scene {
    Stage() { root->useSync(std::make_shared<Exact>(60, *root)); }
};

// The last letter of the picture shown after each pass.
std::string played(Scene& scene, const GameSprite& sprite, int passes) {
    std::string pictures;
    for (int i = 0; i < passes; ++i) {
        scene.run();
        pictures += sprite.view->reference()->name.back();
    }
    return pictures;
}

}  // namespace

TEST(ActionAnimation, playsItsRange) {
    struct Case {
        const char* what;
        std::function<void(ActionAnimation&)> set;
        const char* pictures;
        int ends;
    };
    // Each picture stays for two passes, and the last one remains after the end, so 1 to 4 give
    // 1122334444 in ten passes. A start behind the stop goes on from 4 to 1. The loop is back at 1
    // after eight passes and reports no end.
    const Case cases[] = {
        {"once", [](ActionAnimation&) {}, "1122334444", 1},
        {"around the end of the range", [](ActionAnimation& a) { a.startFrame = 3, a.stopFrame = 2; },
         "3344112222", 1},
        {"backwards",
         [](ActionAnimation& a) {
             a.startFrame = 4, a.stopFrame = 1;
             a.setForward(false);
         },
         "4433221111", 1},
        {"in a loop", [](ActionAnimation& a) { a.loop = true; }, "1122334411", 0},
        {"a single picture", [](ActionAnimation& a) { a.stopFrame = 1; }, "1111111111", 1},
    };
    for (const Case& c : cases) {
        Stage stage;
        auto sprite = stage.sprite();
        auto& animation = sprite->install<ActionAnimation>("puff", 1, 4);
        int ends = 0;
        animation.animationFinished.add(&ends, [&] { ++ends; });
        // Before the start, so that range, direction and loop are settled when the first picture
        // is chosen.
        c.set(animation);
        animation.startAnimation();
        EXPECT_EQ(played(stage, *sprite, 10), c.pictures) << c.what;
        EXPECT_EQ(ends, c.ends) << c.what;
    }
}

TEST(ActionAnimation, goesOnFromAnyPicture) {
    Stage stage;
    auto sprite = stage.sprite();
    auto& animation = sprite->install<ActionAnimation>("puff", 1, 4);
    animation.startAnimation();
    EXPECT_EQ(played(stage, *sprite, 3), "112");
    // After 112 the picture 2 would be due for one more pass. Setting the frame cuts that short.
    animation.setFrame(4);
    EXPECT_EQ(played(stage, *sprite, 1), "4");
}

TEST(ActionAnimation, mayTakeItsSpriteWithIt) {
    Stage stage;
    auto sprite = stage.sprite();
    auto& animation = sprite->install<ActionAnimation>("puff", 1, 2, 1);
    // A weak pointer, because the listener is kept by the sprite's own animation: a shared one
    // would hold the sprite through itself, and it would never go away.
    animation.animationFinished.add(&animation,
                                    [sprite = std::weak_ptr(sprite)] { sprite.lock()->destroy(); });
    animation.startAnimation();
    const std::weak_ptr<GameSprite> watched = sprite;
    // Gives up the test's own share. If the sprite still expires, neither the scene nor the
    // animation that was just announcing its end has held on to it.
    sprite.reset();
    stage.run(3);
    EXPECT_TRUE(watched.expired());
}

TEST(LoopAnimation, announcesEachPictureAlsoThoseItSkips) {
    Stage stage;
    auto sprite = stage.sprite({}, 3, "wheel0");
    auto& loop = sprite->add<LoopAnimation>();
    loop.assetRootName = "wheel";
    loop.lastIndex = 2;
    // One round takes 2 + 0.25 + 0.25 = 2.5 passes. The third pass runs over pictures 1 and 2 and
    // is back at 0, so only the signals tell of them. The fifth falls on the very end of a round,
    // where 2 is still shown, and the sixth is at 0 again.
    loop.frameDurations = {2, 0.25, 0.25};
    sprite->init();
    std::string entered;
    for (ActionFrame& frame : loop.action()->frames) {
        frame.action = std::make_shared<SimulationSignal<>>();
        frame.action->add(&entered, [&entered, i = frame.index] { entered += std::to_string(i); });
    }
    EXPECT_EQ(played(stage, *sprite, 6), "000020");
    EXPECT_EQ(entered, "120120") << "in order, and not the first one at the start";
}

TEST(GradientFilterAnimation, fadesFromWhatIsSeen) {
    Stage stage;
    auto sprite = stage.sprite();
    GradientFilterAnimation& fades = *stage.root->gradientFilterAnimation;
    std::string ends;
    fades.addGradientAnimation(*sprite, 0x000000FF, 10, nullptr, [&] { ends += "a"; });
    stage.run(5);
    // Half of the way from white to black: 255 / 2 is 127.5, cut off to 0x7F. The alpha is 0xFF at
    // both ends and stays.
    EXPECT_EQ(sprite->filter->currentTint(), 0x7F7F7FFF);

    auto filter = std::make_shared<SpriteFilter>();
    sprite->filter->reset();
    sprite->filter->addFilterNested(filter);
    // Comes when the first fade has five passes left and takes its place, so that the letter a is
    // never added. Its own end starts another fade on the same sprite, whose end destroys the
    // sprite, so the list of fades changes while it is worked through.
    fades.addGradientAnimation(*sprite, 0xFFFFFF00, 30, filter, [&] {
        ends += "b";
        fades.addGradientAnimation(*sprite, 0xFFFFFFFF, 1, filter, [&] { sprite->destroy(); });
    });
    stage.run(29);
    EXPECT_EQ(ends, "");
    stage.run();
    EXPECT_EQ(ends, "b") << "the fade that was replaced does not end";
    EXPECT_EQ(sprite->filter->currentTint(), 0xFFFFFF00);
    stage.run();
    EXPECT_TRUE(sprite->isDestroyed());
    stage.run(2);
    // With no fade left the animation switches itself off.
    EXPECT_FALSE(fades.isEnabled());
}

TEST(TransformAnimation, popsABuilding) {
    Stage stage;
    auto sprite = stage.sprite(), leaving = stage.sprite();
    TransformAnimation& pops = *stage.root->popAnimation;
    bool done = false;
    // Needs three passes, but its sprite is destroyed after two, so its end must never be
    // announced.
    pops.addTransformAnimation(*leaving, {}, {2, 0, 0, 2, 0, 0}, 3,
                               [] { FAIL() << "it was destroyed on the way"; });
    pops.addTransformAnimation(*sprite, {}, {1.1, 0, 0, 1.1, 0, -30}, 5, [&] {
        pops.addTransformAnimation(*sprite, sprite->matrix->localMatrix(), {}, 3, [&] { done = true; });
    });
    stage.run(2);
    leaving->destroy();
    // Two of five passes on the way to -30: -30 * 2 / 5 = -12.
    EXPECT_NEAR(sprite->matrix->localMatrix().ty, -12, 1e-9);
    // The way out takes 5 passes and the way back 3, started by the end of the first. So after 2 +
    // 5 = 7 passes it is not done yet, and the eighth finishes it.
    stage.run(5);
    EXPECT_FALSE(done);
    stage.run();
    EXPECT_TRUE(done);
    // The way back leads to the default matrix, after which the sprite counts as unmodified again.
    EXPECT_FALSE(sprite->matrix->modificationDone());
}

// 100 a second, each for 160 ms.
constexpr Emission sparks{.picture = "spark",
                          .layer = 3,
                          .projection = ComponentProvider::PROJECTION_ISO,
                          .fade = 0.5,
                          .rate = 100,
                          .life = {160},
                          .speed = {1}};

TEST(ParticleEmitter, emitsByTheClockAndCleansUp) {
    Scene scene;
    // A reference to the layer's own list, so its size follows each pass without being fetched
    // again.
    const auto& alive = scene.root->layers[3]->allChildren();
    auto& system = scene.root->install<ParticleEmitterSystem>();
    auto emitter = system.emit(sparks, {3, 4});
    scene.run();
    EXPECT_EQ(alive.size(), 2u) << "at once and after 10 ms";
    const GameSprite& first = *alive[0];
    scene.run();
    // Two passes of 16 ms make 32 ms, with sparks at 0, 10, 20 and 30 ms.
    EXPECT_EQ(alive.size(), 4u);
    // The speed is counted per logical frame of 1/60 second. A pass of 16 ms is 0.96 of that, so 3
    // becomes 3.96.
    EXPECT_EQ(*first.position->point, Point3(3.96, 4)) << "moved from the second pass on";
    scene.run(7);
    // After nine passes the first spark is 8 * 16 = 128 ms old, as the pass of its birth does not
    // count. Of its 160 ms there are 32 left, and it fades over the last half, 80 ms.
    EXPECT_NEAR(first.filter->currentTint() & 0xFF, 255 * 32 / 80, 1) << "it fades";
    scene.run(13);
    // One spark every 10 ms with a life of 160 ms makes about 16 at a time, one more or less
    // depending on where the passes fall.
    EXPECT_NEAR(static_cast<double>(alive.size()), 17, 1);
    emitter->stopEmittion();
    scene.run(20);
    EXPECT_TRUE(emitter->isOver());
    EXPECT_TRUE(alive.empty());

    const std::size_t sprites = scene.root->children().back()->children().size();
    system.emit(sparks, {});
    scene.run(10);
    EXPECT_EQ(scene.root->children().back()->children().size(), sprites) << "the old ones are used again";
    // A spark used again must have lost the fade of its former life. At 0.96 a pass it is at 4.8
    // after five moves, 80 ms old and still in full colour. After the sixth it is at 5.76 and may
    // be fading, so below 5 it has to be white.
    for (const GameSprite* spark : alive)
        EXPECT_TRUE(spark->position->point->x >= 5 || spark->filter->currentTint() == 0xFFFFFFFF);
    system.clearAll();
    EXPECT_TRUE(alive.empty());
}

TEST(ParticleEmitter, endsInTimeAlsoWhenTheClockGoesBack) {
    Scene scene;
    auto& system = scene.root->install<ParticleEmitterSystem>();
    Emission burst = sparks;
    burst.duration = 100;
    auto emitter = system.emit(burst, {});
    scene.run(2);
    // A replay from a device that had just been started.
    auto replay = std::make_shared<ReplayFpsSync>(60, *scene.root);
    replay->setDeltaTimeVector({{0, Bytes(100, 16)}});
    scene.root->useSync(replay);
    // Five passes make about 80 ms in all, less than the 100 ms of the burst. The 27 that follow
    // go well beyond those 100 ms and the 160 ms of the last spark.
    scene.run(3);
    EXPECT_FALSE(emitter->isOver());
    scene.run(27);
    EXPECT_TRUE(emitter->isOver());
}

TEST(ParticleEmitter, goesWithWhatItFollows) {
    Scene scene;
    const auto& alive = scene.root->layers[3]->allChildren();
    auto& system = scene.root->install<ParticleEmitterSystem>();
    auto bomb = scene.sprite({1, 1, 5}, 4);
    auto trail = system.emit(sparks, {});
    trail->follow(*bomb);
    bomb->position->move3(7, 8, 9);
    scene.run();
    // The emitter was placed at the origin before it began to follow. Its newest spark appears
    // where the bomb is now, height included.
    EXPECT_EQ(*alive.back()->position->point, Point3(7, 8, 9));
    auto wounded = scene.sprite({}, 4);
    // The other way to tie an emitter to a sprite: it is given at the start instead of by follow.
    system.emit(sparks, {}, wounded.get());
    scene.run();
    bomb->destroy();
    wounded->destroy();
    // Nobody stops the emitters here. 20 passes last 320 ms, twice the life of a spark, so one
    // that outlived its sprite would still show some.
    scene.run(20);
    EXPECT_TRUE(alive.empty());
}
