#pragma once

#include <memory>
#include <string>

#include "moraki/GameSprite.h"

// Makes sprites with the components that each of them needs. Whoever asks adds more and then calls init().
namespace ComponentProvider {

enum ProjectionKind { PROJECTION_BASE, PROJECTION_ISO, PROJECTION_OFFSET };

// What a new sprite shows, and where.
struct SpriteOptions {
    Point3 point = {};
    ProjectionKind projection = PROJECTION_BASE;
    std::string assetId = {};                   // the picture, by name or
    const AtlasReference* reference = nullptr;  // at hand; with neither the sprite only holds others
    Point3 offset = {};
    Point3 sortPoint = {};
    // In place of the engine's own position: the city has one that knows its cell.
    std::shared_ptr<Position> position = {};
};

std::shared_ptr<GameSprite> createGameSprite(Entity& parent, int layer, const SpriteOptions& options);
// Without a picture, to hold the sprites of a building or a unit.
std::shared_ptr<GameSprite> createParentGameSprite(Entity& parent, const SpriteOptions& options);

}  // namespace ComponentProvider

namespace MorakiUtils {
// Moves all that hangs under the sprite to another layer. The sprite's own picture stays.
void changeLayer(const GameSprite& sprite, int layer);
// And each picture back to where it came from.
void returnToOwnLayers(const GameSprite& sprite);
}  // namespace MorakiUtils
