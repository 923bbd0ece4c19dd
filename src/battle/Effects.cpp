#include "battle/Effects.h"

#include <utility>

#include "base/RandomLooks.h"
#include "city/SoundPlayer.h"
#include "moraki/Animation.h"
#include "moraki/Projection.h"

namespace {
Point3 anchorOf(const GameRoot& root, const std::string& picture, Point share) {
    const Size size = CanvasSprites::sizeOf(root, picture);
    return {size.width * share.x, size.height * share.y};
}
}  // namespace

std::shared_ptr<GameSprite> Effect::play(GameSprite& parent, const Point3& offset, Seen seen) const {
    return play(parent, offset, CanvasSprites::PROJECTION_OFFSET, std::move(seen));
}

std::shared_ptr<GameSprite> Effect::play(CanvasGameRoot& root, const Point3& at, Seen seen) const {
    return play(root, at, CanvasSprites::PROJECTION_ISO, std::move(seen));
}

std::shared_ptr<GameSprite> Effect::playFor(GameSprite& owner, const Point3& at, Seen seen) const {
    return play(owner, at, CanvasSprites::PROJECTION_ISO, std::move(seen));
}

std::shared_ptr<GameSprite> Effect::play(Entity& parent, const Point3& at,
                                         ComponentProvider::ProjectionKind projection, Seen seen) const {
    const std::string begin = rootName + std::to_string(first);
    const GameRoot& root = GameRoot::of(parent);
    auto sprite = CanvasSprites::add(parent, layer,
                                     {.point = at,
                                      .projection = projection,
                                      .assetId = begin,
                                      .offset = anchorOf(root, begin, anchor),
                                      .sortPoint = {0, 10}});
    if (scale != 1) sprite->matrix->scale(scale, scale);
    if (tint != 0xFFFFFFFF) sprite->filter->applyFilterRGBA(tint);
    CanvasSprites::playOnce(*sprite, rootName, first, last, duration);
    if (seen) sprite->get<ActionAnimation>()->animationFinished.add(sprite.get(), std::move(seen));
    return sprite;
}

std::shared_ptr<GameSprite> Effects::makeProjectile(CanvasGameRoot& root, const std::string& picture,
                                                    const Point3& at, int layer, Point anchor) {
    return CanvasSprites::add(root, layer,
                              {.point = at,
                               .projection = CanvasSprites::PROJECTION_ISO,
                               .assetId = picture,
                               .offset = anchorOf(root, picture, anchor),
                               .sortPoint = {0, 10}});
}

void Effects::showBlastRing(CanvasGameRoot& root, Point at, double radius) {
    const double width = CanvasSprites::sizeOf(root, "blast1").width;
    const double scale = width == 0 ? 1 : 2 * radius * IsoProjection::PITCH_X / width;
    Effect{"blast", 1, 5, 3, scale, 0xFFFFFFFF, CanvasGameRoot::LAYER_FLOOR}.play(root, Point3(at));
}

void Effects::bringDown(CanvasGameRoot& root, Point middle, int baseSize) {
    static constexpr Effect blast{"building_explosion_", 1, 14, 3, 2.2};
    static constexpr Effect mushroom{"pyro_mushroom_",          1,         9, 5, 6, 0xFFFFFFFF,
                                     CanvasGameRoot::LAYER_AIR, {0.5, 1.2}};
    constexpr int blasts = 6, interval = 130;
    const auto aside = [baseSize] { return (randomLooks().next() - 0.5) * baseSize; };
    for (int i = 0; i < blasts; ++i)
        root.laterInThisCity(i * interval, [&root, at = middle + Point{aside(), aside()}] {
            const auto burst = blast.play(root, Point3(at));
            root.soundManager->play(SceneSound::HIT_EXPLOSIVE, burst.get(), 0.6);
        });
    root.laterInThisCity(blasts * interval, [&root, middle, baseSize] {
        const auto cloud = mushroom.play(root, Point3(middle));
        showBlastRing(root, middle, 1.2 * baseSize);
        root.soundManager->play(SceneSound::PYROBLAST_HIT, cloud.get());
    });
}

void Effects::standUpright(GameSprite& bolt, const std::string& picture, double length, double width) {
    Matrix upright;
    upright.translate(-CanvasSprites::sizeOf(GameRoot::of(bolt), picture).width / 2, 0);
    upright.scale(length, width);
    upright.rotate(0, 1);
    bolt.matrix->setMatrix(upright);
}

std::vector<std::shared_ptr<SpriteFilter>> Effects::freeze(FilterManager& looks) {
    return {looks.applyFilterEffect(FilterManager::GRAY_SCALE), looks.applyFilterRGB(0xA0D2FF)};
}
