#pragma once

#include <memory>
#include <string>

#include "moraki/ComponentProvider.h"

class GameRoot;

// Short ways to the sprites of the city. All of them are ready to be seen.
namespace CanvasSprites {

using ComponentProvider::PROJECTION_BASE;
using ComponentProvider::PROJECTION_ISO;
using ComponentProvider::PROJECTION_OFFSET;
using ComponentProvider::SpriteOptions;

std::shared_ptr<GameSprite> add(Entity& parent, int layer, const SpriteOptions& options);
// One without a picture, to hold others.
std::shared_ptr<GameSprite> addHolder(Entity& parent, const SpriteOptions& options);

// One on a cell of the ground.
std::shared_ptr<GameSprite> addTile(Entity& parent, int layer, const std::string& asset, IntPoint cell);

// A picture's size; nothing for one that the atlases lack.
Size sizeOf(const GameRoot& root, const std::string& assetId);
// Its middle, to be its anchor.
Point3 middleOf(const GameRoot& root, const std::string& assetId, double z = 0);

// Pictures `rootName<first>` to `rootName<last>`, each for so many logical frames: over and over, or once and
// then the sprite ends. Once goes backwards, too, from a higher number to a lower one.
void playLoop(GameSprite& sprite, const std::string& rootName, int first, int last, int duration = 2);
void playOnce(GameSprite& sprite, const std::string& rootName, int first, int last, int duration = 2);

}  // namespace CanvasSprites
