/*
 * Keeps a sprite's projected place in step with its point and passes each change down to its
 * children.
 */
#include "moraki/Position.h"

#include "moraki/GameSprite.h"

void Position::bind() {
    ownerSprite = &GameSprite::of(*this);
    projection = owner()->get<BaseProjection>();
    if (!projection && owner()->parent()) projection = owner()->parent()->get<BaseProjection>();
}

void Position::config() {
    refreshPosition();
    Attribute::config();
}

void Position::destroy() {
    Attribute::destroy();
    ownerSprite = nullptr;
    projection = nullptr;
}

// The parent comes before its children, whose projection may read the parent's projected place.
void Position::refreshPosition() {
    if (projection) projection->transform(*point, *projected);
    if (!ownerSprite) return;
    ownerSprite->invalidate();
    for (GameSprite* child : ownerSprite->gameSpriteChildren())
        if (child->position) child->position->refreshPosition();
}

void Position::move(double x, double y) {
    point->x = x;
    point->y = y;
    refreshPosition();
}

void Position::move3(double x, double y, double z) {
    // Height first, since move() already refreshes.
    point->z = z;
    move(x, y);
}
