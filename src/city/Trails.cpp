/*
 * Spawns short-lived puffs at a point in the scene and reuses them. The first newTrace() builds a
 * common parent entity and one pool for each trail value, with makePuff() as the pool's maker. A
 * puff gives itself back to its pool when its animation ends. reset() drops pools and parent
 * together, because newTrace() takes an existing parent as the sign that the pools exist too.
 */
#include "city/Trails.h"

#include <utility>

#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "moraki/Animation.h"

namespace {

struct Look {
    const char* pictures;  // 1 to 5
    int duration;          // of each, in logical frames
    double scale = 1;
    bool isStreak = false;
};
// The rows stand in the order of Trail, whose number is the index. The first row has no pictures,
// so newTrace() turns NONE away before it is looked up.
const Look& lookOf(Trail trail) {
    static constexpr Look looks[] = {
        {},
        {"cannon_tracer_", 4},
        {"arrow_tracer_", 2, 1, true},
        {"magic_tracer_", 4},
        {"varn_blast_tracer_", 4, 2},
        {"rocket_smoke_", 8},
    };
    return looks[static_cast<int>(trail)];
}

}  // namespace

void Trails::newTrace(Trail trail, const Point3& at, double angle) {
    if (trail == Trail::NONE) return;
    if (!home_) {
        home_ = scene().create<Entity>();
        // NONE gets a pool as well, so that a trail's number is its index. ROCKET must stay the
        // last value, or later ones would have no pool.
        for (int kind = 0; kind <= static_cast<int>(Trail::ROCKET); ++kind)
            pools_.emplace_back([this, kind] { return makePuff(static_cast<Trail>(kind)); });
    }
    const auto puff = pools_[static_cast<std::size_t>(trail)].newSprite();
    if (!puff) return;
    puff->position->move3(at.x, at.y, at.z);
    if (lookOf(trail).isStreak) {
        // A reused streak still has its last angle. Setting a fresh matrix replaces it, where
        // rotating the old one would add up.
        Matrix turned;
        turned.rotate(angle);
        puff->matrix->setMatrix(turned);
    }
    puff->get<ActionAnimation>()->startAnimation();
}

std::shared_ptr<GameSprite> Trails::makePuff(Trail trail) {
    const Look& look = lookOf(trail);
    const std::string first = look.pictures + std::string("1");
    auto puff = CanvasSprites::add(*home_, CanvasGameRoot::LAYER_MAIN,
                                   {.projection = CanvasSprites::PROJECTION_ISO,
                                    .assetId = first,
                                    .offset = CanvasSprites::middleOf(scene(), first)});
    if (look.scale != 1) puff->matrix->scale(look.scale, look.scale);
    auto& animation = puff->install<ActionAnimation>(look.pictures, 1, 5, look.duration);
    // The puff is captured as a plain pointer: a shared one inside its own signal would keep it
    // alive for ever.
    animation.animationFinished.add(this, [this, trail, sprite = puff.get()] {
        pools_[static_cast<std::size_t>(trail)].destroyGameSprite(hold(sprite));
    });
    return puff;
}

void Trails::reset() {
    pools_.clear();
    if (home_) std::exchange(home_, nullptr)->destroy();
}

void Trails::destroy() {
    reset();
    Attribute::destroy();
}
