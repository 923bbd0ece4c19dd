/*
 * Ties a sprite to its scene and to its parent sprite as it enters and leaves the entity tree.
 * Attaching and detaching keep the parent's child list in step, and destroying clears the links to
 * root, matrix, view and bounds.
 */
#include "moraki/GameSprite.h"

#include <cassert>

#include "moraki/FrameSetup.h"
#include "moraki/GameRoot.h"
#include "moraki/Viewport.h"

GameSprite& GameSprite::of(const Component& part) {
    assert(dynamic_cast<GameSprite*>(part.owner()) && "it hangs on something that is no sprite");
    return static_cast<GameSprite&>(*part.owner());
}

void GameSprite::attached() {
    gameRoot = dynamic_cast<GameRoot*>(root());
    if (auto* holder = dynamic_cast<GameSprite*>(parent())) holder->spriteChildren_.push_back(this);
}

void GameSprite::detaching() {
    if (auto* holder = dynamic_cast<GameSprite*>(parent())) std::erase(holder->spriteChildren_, this);
}

void GameSprite::init() {
    Entity::init();
    if (view && bounds) {
        const Rect& seen = gameRoot->viewport->rect();
        culled_ = bounds->isOutside(seen.width, seen.height);
    }
}

void GameSprite::invalidate() {
    // Without a box there is nothing to rebuild; after destroy() both links are null, so a late
    // call does nothing.
    if (bounds && gameRoot) gameRoot->validator->add(*this);
}

void GameSprite::destroy() {
    Entity::destroy();
    gameRoot = nullptr;
    matrix = nullptr;
    view = nullptr;
    bounds = nullptr;
}
