#include "battle/Effects.h"

#include <utility>

#include "moraki/Animation.h"

std::shared_ptr<GameSprite> Effect::play(GameSprite& parent, const Point3& offset, Seen seen) const {
    return play(parent, offset, CanvasSprites::PROJECTION_OFFSET, std::move(seen));
}

std::shared_ptr<GameSprite> Effect::play(CanvasGameRoot& root, const Point3& at, Seen seen) const {
    return play(root, at, CanvasSprites::PROJECTION_ISO, std::move(seen));
}

std::shared_ptr<GameSprite> Effect::play(Entity& parent, const Point3& at,
                                         ComponentProvider::ProjectionKind projection, Seen seen) const {
    const std::string begin = rootName + std::to_string(first);
    const auto& root = static_cast<const GameRoot&>(*parent.root());
    auto sprite = CanvasSprites::add(parent, layer,
                                     {.point = at,
                                      .projection = projection,
                                      .assetId = begin,
                                      .offset = CanvasSprites::middleOf(root, begin),
                                      .sortPoint = {0, 10}});
    if (scale != 1) sprite->matrix->scale(scale, scale);
    if (tint != 0xFFFFFFFF) sprite->filter->applyFilterRGBA(tint);
    CanvasSprites::playOnce(*sprite, rootName, first, last, duration);
    if (seen) sprite->get<ActionAnimation>()->animationFinished.add(sprite.get(), std::move(seen));
    return sprite;
}

std::shared_ptr<GameSprite> Effects::makeProjectile(CanvasGameRoot& root, const char* picture,
                                                    const Point3& at, int layer) {
    return CanvasSprites::add(root, layer,
                              {.point = at,
                               .projection = CanvasSprites::PROJECTION_ISO,
                               .assetId = picture,
                               .offset = CanvasSprites::middleOf(root, picture),
                               .sortPoint = {0, 10}});
}
