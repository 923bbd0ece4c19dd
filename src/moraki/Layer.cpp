/*
 * Keeps a layer's two lists of sprites, using the sprite's own layer_ link to turn a repeated add
 * or remove into a no-op.
 */
#include "moraki/Layer.h"

#include <algorithm>

#include "moraki/FrameSetup.h"
#include "moraki/GameSprite.h"

namespace {

bool removeLast(std::vector<GameSprite*>& sprites, const GameSprite& sprite) {
    const auto found = std::find(sprites.rbegin(), sprites.rend(), &sprite);
    if (found == sprites.rend()) return false;
    // base() lies one past what a reverse iterator refers to, hence the step first: for index 4,
    // next(found) refers to 3 and its base is 4.
    sprites.erase(std::next(found).base());
    return true;
}

}  // namespace

void Layer::add(GameSprite& sprite) {
    if (sprite.layer_ == this) return;
    sprite.layer_ = this;
    all_.push_back(&sprite);
    render_.push_back(&sprite);
    changed_ = true;
}

bool Layer::remove(GameSprite& sprite) {
    if (sprite.layer_ != this) return false;
    sprite.layer_ = nullptr;
    removeLast(render_, sprite);
    changed_ = true;
    return removeLast(all_, sprite);
}

void Layer::destroy() {
    for (GameSprite* sprite : all_) sprite->layer_ = nullptr;
    all_.clear();
    render_.clear();
    Entity::destroy();
}

void Layer::sortAll() {
    ZSort::sort(all_);
    changed_ = true;
}
