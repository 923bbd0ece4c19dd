/*
 * Checks that a scene that has settled can animate, move and fade its sprites and shift its view
 * without allocating memory, by comparing a global counter before and after 100 passes.
 */
#include <gtest/gtest.h>

#include "Allocations.h"
#include "Scene.h"
#include "moraki/Animation.h"
#include "moraki/AnimationEffects.h"
#include "moraki/Viewport.h"

TEST(Scene, aSteadyPassAllocatesNothing) {
    struct Walker : Behavior {
        void update() override {
            Position& position = *static_cast<GameSprite*>(owner())->position;
            position.move(position.point->x + 0.01, position.point->y);
        }
    };
    Scene scene;
    for (int i = 0; i < 300; ++i) {
        auto sprite = scene.sprite({i % 17 - 8.0, i % 13 - 6.0}, i % 6);
        auto& loop = sprite->add<LoopAnimation>();
        loop.assetRootName = "walk";
        loop.lastIndex = 4;
        loop.frameDuration = 2;
        sprite->add<Walker>();
        sprite->init();
        // Lasts far longer than the passes played here, so no fade ends while allocations are
        // counted.
        scene.root->gradientFilterAnimation->addGradientAnimation(*sprite, 0xFF00FF80, 100000);
    }
    auto clock = std::make_shared<RecordedFpsSync>(60, *scene.root);
    scene.root->useSync(clock);
    clock->init();
    // What is allocated once at the start falls into these passes, before counting begins.
    scene.run(10);
    const int before = allocations;
    for (int i = 0; i < 100; ++i) {
        scene.root->viewport->moveTo(i, i);
        scene.run();
    }
    EXPECT_EQ(allocations, before);
}
