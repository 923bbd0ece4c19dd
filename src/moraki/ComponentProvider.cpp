/*
 * Builds sprites by creating a child under the given entity and adding its components in the order
 * in which Entity::init() will later bind and configure them: picture parts, then place, then
 * projection. Nothing here calls init(), so the caller can still add more. The layer functions
 * walk down the sprite tree recursively and leave the starting sprite's own picture alone.
 */
#include "moraki/ComponentProvider.h"

namespace ComponentProvider {
namespace {

void addPlace(GameSprite& sprite, const SpriteOptions& options) {
    sprite.matrix = &sprite.add<TransformationMatrix>();
    // A position handed in is shared with whoever made it, and options.point is then ignored.
    sprite.position = options.position ? options.position : std::make_shared<Position>(options.point);
    sprite.add(sprite.position);
}

void addProjection(GameSprite& sprite, const SpriteOptions& options) {
    switch (options.projection) {
        case PROJECTION_BASE:
            sprite.add<BaseProjection>(options.offset, options.sortPoint);
            break;
        case PROJECTION_ISO:
            sprite.add<IsoProjection>(options.offset, options.sortPoint);
            break;
        case PROJECTION_OFFSET:
            sprite.add<OffsetProjection>(options.offset);
            break;
    }
}

}  // namespace

std::shared_ptr<GameSprite> createGameSprite(Entity& parent, int layer, const SpriteOptions& options) {
    auto sprite = parent.create<GameSprite>();
    if (!options.assetId.empty() || options.reference) {
        sprite->view = &sprite->add<GpuImage>(layer, options.assetId, options.reference);
        // The filter is held as a share and stays readable after its end; view and bounds are
        // plain pointers into the sprite's components.
        sprite->filter = hold(&sprite->add<FilterManager>());
        sprite->bounds = &sprite->add<RenderBounds>();
    }
    addPlace(*sprite, options);
    addProjection(*sprite, options);
    return sprite;
}

std::shared_ptr<GameSprite> createParentGameSprite(Entity& parent, const SpriteOptions& options) {
    auto sprite = parent.create<GameSprite>();
    addPlace(*sprite, options);
    sprite->filter = hold(&sprite->add<FilterManager>());
    addProjection(*sprite, options);
    return sprite;
}

}  // namespace ComponentProvider

void MorakiUtils::changeLayer(const GameSprite& sprite, int layer) {
    for (const GameSprite* child : sprite.gameSpriteChildren()) {
        // A sprite without a picture is passed over, but its children are still visited.
        if (child->view) child->view->changeLayer(layer);
        changeLayer(*child, layer);
    }
}

void MorakiUtils::returnToOwnLayers(const GameSprite& sprite) {
    for (const GameSprite* child : sprite.gameSpriteChildren()) {
        if (child->view) child->view->returnToOwnLayer();
        returnToOwnLayers(*child);
    }
}
