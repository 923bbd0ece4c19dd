/*
 * Works out the screen box of a sprite from its projected place, the camera's place and the size
 * of its picture. The position has to be refreshed before update(), which reads the projected
 * point.
 */
#include "moraki/RenderBounds.h"

#include "moraki/FrameSetup.h"
#include "moraki/GameRoot.h"
#include "moraki/GameSprite.h"
#include "moraki/Viewport.h"

void RenderBounds::bind() {
    sprite_ = &GameSprite::of(*this);
    position_ = owner()->get<Position>();
    view_ = owner()->get<BaseView>();
    viewport_ = sprite_->gameRoot->viewport;
}

void RenderBounds::config() {
    Attribute::config();
    if (position_) position_->refreshPosition();
    update();
}

void RenderBounds::destroy() {
    if (sprite_ && sprite_->gameRoot) sprite_->gameRoot->validator->removeInvalidated(*sprite_);
    Attribute::destroy();
}

void RenderBounds::update() {
    if (!position_) return;
    const Point3& projected = *position_->projected;
    point = {projected.x - viewport_->rect().x, projected.y - viewport_->rect().y};
    right = point.x + baseWidth;
    bottom = point.y + baseHeight;
    if (view_) view_->updateCoords();
    // Taken from the edges again, since the view may have moved them.
    width = right - point.x;
    height = bottom - point.y;
}
