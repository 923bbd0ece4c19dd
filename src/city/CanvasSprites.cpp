#include "city/CanvasSprites.h"

#include <algorithm>

#include "moraki/Animation.h"
#include "moraki/GameRoot.h"

namespace CanvasSprites {

std::shared_ptr<GameSprite> add(Entity& parent, int layer, const SpriteOptions& options) {
    auto sprite = ComponentProvider::createGameSprite(parent, layer, options);
    sprite->init();
    return sprite;
}

std::shared_ptr<GameSprite> addHolder(Entity& parent, const SpriteOptions& options) {
    auto sprite = ComponentProvider::createParentGameSprite(parent, options);
    sprite->init();
    return sprite;
}

std::shared_ptr<GameSprite> addTile(Entity& parent, int layer, const std::string& asset, IntPoint cell) {
    const GameRoot& root = GameRoot::of(parent);
    return add(parent, layer,
               {.point = Point3(cell.x, cell.y),
                .projection = PROJECTION_ISO,
                .assetId = asset,
                .offset = {sizeOf(root, asset).width / 2, 0}});
}

Size sizeOf(const GameRoot& root, const std::string& assetId) {
    const AtlasReference* picture = root.atlasReference(assetId);
    return picture ? Size{picture->width, picture->height} : Size{};
}

Point3 middleOf(const GameRoot& root, const std::string& assetId, double z) {
    const Size size = sizeOf(root, assetId);
    return {size.width / 2, size.height / 2, z};
}

void playLoop(GameSprite& sprite, const std::string& rootName, int first, int last, int duration) {
    auto& animation = sprite.install<ActionAnimation>(rootName, first, last, duration);
    animation.loop = true;
    animation.startAnimation();
}

void playOnce(GameSprite& sprite, const std::string& rootName, int first, int last, int duration) {
    auto& animation =
        sprite.install<ActionAnimation>(rootName, std::min(first, last), std::max(first, last), duration);
    animation.startFrame = first;
    animation.stopFrame = last;
    animation.setForward(first <= last);
    animation.animationFinished.add(&animation, [ending = std::weak_ptr(hold(&sprite))] {
        if (const auto ended = ending.lock()) ended->destroy();
    });
    animation.startAnimation();
}

}  // namespace CanvasSprites
