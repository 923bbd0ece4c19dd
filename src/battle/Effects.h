#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"

// What flashes up where something happens: pictures `rootName<first>` to `rootName<last>`, played once and
// then gone. One that is played backwards begins with its highest number.
struct Effect {
    const char* rootName;
    int first, last;
    int duration;  // logical frames of each picture
    double scale = 1;
    std::uint32_t tint = 0xFFFFFFFF;  // red, green, blue, alpha
    int layer = CanvasGameRoot::LAYER_MAIN;
    Point anchor = {0.5, 0.5};  // what of the picture stands on the point

    // The sprite, for its sound. With PROJECTION_OFFSET it hangs beside its parent. A blow may hang on
    // `seen`, which comes after the last picture, in a replay at the very same moment.
    using Seen = std::function<void()>;
    std::shared_ptr<GameSprite> play(GameSprite& parent, const Point3& offset, Seen seen = {}) const;
    std::shared_ptr<GameSprite> play(CanvasGameRoot& root, const Point3& at, Seen seen = {}) const;
    // Somewhere in the scene, but it vanishes with its owner.
    std::shared_ptr<GameSprite> playFor(GameSprite& owner, const Point3& at, Seen seen = {}) const;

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

// What is thrown or shot. ParticleManager moves it.
std::shared_ptr<GameSprite> makeProjectile(CanvasGameRoot& root, const std::string& picture, const Point3& at,
                                           int layer = CanvasGameRoot::LAYER_MAIN, Point anchor = {0.5, 0.5});

// On the ground, as wide as a blow reaches.
void showBlastRing(CanvasGameRoot& root, Point at, double radius);
// The headquarters go down in a row of blasts.
void bringDown(CanvasGameRoot& root, Point middle, int baseSize);
// A lying bolt then stands on its point, that much longer and wider.
void standUpright(GameSprite& bolt, const std::string& picture, double length, double width);
// The looks of ice. The filters are for whoever wants to take it away again.
std::vector<std::shared_ptr<SpriteFilter>> freeze(FilterManager& looks);

}  // namespace Effects
