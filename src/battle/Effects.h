#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"

// What flashes up where something happens: pictures `rootName<first>` to `rootName<last>`, played once and
// then gone. It stands centred on its point. One that is played backwards begins with its highest number.
struct Effect {
    const char* rootName;
    int first, last;
    int duration;  // logical frames of each picture
    double scale = 1;
    std::uint32_t tint = 0xFFFFFFFF;  // red, green, blue, alpha
    int layer = CanvasGameRoot::LAYER_MAIN;

    // The sprite, for its sound. With PROJECTION_OFFSET it hangs beside its parent. A blow may hang on
    // `seen`, which comes after the last picture, in a replay at the very same moment.
    using Seen = std::function<void()>;
    std::shared_ptr<GameSprite> play(GameSprite& parent, const Point3& offset, Seen seen = {}) const;
    std::shared_ptr<GameSprite> play(CanvasGameRoot& root, const Point3& at, Seen seen = {}) const;

private:
    std::shared_ptr<GameSprite> play(Entity& parent, const Point3& at,
                                     ComponentProvider::ProjectionKind projection, Seen seen) const;
};

// Those that several of the battle's parts share.
namespace Effects {

inline constexpr Effect DEPLOYMENT{"summon_death_", 1, 11, 3, 2};
inline constexpr Effect DEATH{"summon_death_", 11, 1, 2, 2};
inline constexpr Effect PUNCH{"blast", 1, 5, 3, 1, 0xFFFFFFFF, CanvasGameRoot::LAYER_FLOOR};
inline constexpr Effect ARROW_HIT{"puff", 1, 7, 2, 0.4, 0xFF5522FF};
inline constexpr Effect PUFF_IN_THE_AIR{"puff", 1, 7, 2, 1, 0xFFFFFFFF, CanvasGameRoot::LAYER_AIR};

// What is thrown or shot, centred on its point. ParticleManager moves it.
std::shared_ptr<GameSprite> makeProjectile(CanvasGameRoot& root, const char* picture, const Point3& at,
                                           int layer = CanvasGameRoot::LAYER_MAIN);

}  // namespace Effects
