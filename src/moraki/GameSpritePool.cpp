/*
 * Lends out sprites and takes them back, the newest return first; a new one is made when none is
 * free and the limit allows it.
 */
#include "moraki/GameSpritePool.h"

std::shared_ptr<GameSprite> GameSpritePool::newSprite() {
    if (!free_.empty()) {
        std::shared_ptr<GameSprite> sprite = std::move(free_.back());
        free_.pop_back();
        if (sprite->view) sprite->view->addToScene();
        return sprite;
    }
    if (created_ >= limit) return nullptr;
    ++created_;
    return createNew_();
}

void GameSpritePool::destroyGameSprite(std::shared_ptr<GameSprite> sprite) {
    if (sprite->view) sprite->view->removeFromScene();
    free_.push_back(std::move(sprite));
}

void GameSpritePool::reset() {
    free_.clear();
    // Sprites still lent out no longer count against the limit.
    created_ = 0;
}
