#pragma once

#include <vector>

#include "city/Parts.h"
#include "moraki/GameSpritePool.h"

// What something that flies leaves behind.
enum class Trail { NONE, CANNON, ARROW, MAGIC, PURPLE_MAGIC, ROCKET };

// All trails of a scene: rows of puffs, each of which plays once and is then used again. They are only for
// the looks.
class Trails : public ScenePart<Attribute> {
public:
    static constexpr ComponentKey<Trails> key{"VarnTracerController"};

    // One more puff. There are at most a hundred of a kind; then it is left out. Arrows leave streaks, which
    // want to know where they fly.
    void newTrace(Trail trail, const Point3& at, double angle = 0);

    void reset() override;
    void destroy() override;

private:
    std::shared_ptr<GameSprite> makePuff(Trail trail);

    std::vector<GameSpritePool> pools_;
    std::shared_ptr<Entity> home_;  // of all puffs
};
