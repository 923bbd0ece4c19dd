/*
 * Puts a sprite into one layer of the root and takes it out again: config() joins once bind() has
 * found sprite and root, and destroy() leaves before it clears them, since layer() needs both.
 */
#include "moraki/BaseView.h"

#include "moraki/GameRoot.h"
#include "moraki/GameSprite.h"

void BaseView::bind() {
    sprite_ = &GameSprite::of(*this);
    root_ = sprite_->gameRoot;
}

void BaseView::config() {
    if (initialized) return;
    Attribute::config();
    addToScene();
}

void BaseView::destroy() {
    removeFromScene();
    Attribute::destroy();
    sprite_ = nullptr;
    root_ = nullptr;
}

void BaseView::addToScene() {
    if (!sprite_) return;
    if (Layer* mine = layer()) mine->add(*sprite_);
    sprite_->invalidate();
}

void BaseView::removeFromScene() {
    if (Layer* mine = layer()) mine->remove(*sprite_);
}

void BaseView::changeLayer(int newLayer) {
    Layer* old = layer();
    // Tells whether the sprite was in the scene; if not, only the number changes.
    const bool wasSeen = old && old->remove(*sprite_);
    layerId_ = newLayer;
    if (wasSeen) addToScene();
}

Layer* BaseView::layer() const {
    if (!sprite_ || !root_ || layerId_ < 0 || layerId_ >= static_cast<int>(root_->layers.size()))
        return nullptr;
    return root_->layers[static_cast<std::size_t>(layerId_)];
}
