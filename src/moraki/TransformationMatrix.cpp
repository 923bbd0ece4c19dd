/*
 * Composes a sprite's own matrix with that of its parent and keeps the whole subtree up to date.
 * Each change of the local matrix ends in modify(), which recomputes the result, invalidates the
 * sprite and goes on to the children. A parent must be done before its children, because they read
 * its composed matrix.
 */
#include "moraki/TransformationMatrix.h"

#include "base/SimulationMath.h"
#include "moraki/GameSprite.h"

void TransformationMatrix::config() {
    if (initialized) return;
    sprite_ = &GameSprite::of(*this);
    parent_ = owner()->parent() ? owner()->parent()->get<TransformationMatrix>() : nullptr;
    Attribute::config();
    modify();
}

void TransformationMatrix::destroy() {
    Attribute::destroy();
    sprite_ = nullptr;
    parent_ = nullptr;
}

void TransformationMatrix::rotate(double angle) {
    local_.rotate(simulation::cos(angle), simulation::sin(angle));
    change();
}

void TransformationMatrix::scale(double x, double y) {
    local_.scale(x, y);
    change();
}

void TransformationMatrix::applyMatrix(const Matrix& matrix) {
    local_.concat(matrix);
    change();
}

void TransformationMatrix::setMatrix(const Matrix& matrix) {
    local_ = matrix;
    change();
}

void TransformationMatrix::resetTransformation() {
    local_ = {};
    localChanged_ = false;
    modify();
}

void TransformationMatrix::change() {
    localChanged_ = true;
    modify();
}

void TransformationMatrix::modify() {
    composed_ = local_;
    // Starts from the local flag, so it falls back to false once neither the sprite nor its parent
    // has a change.
    modified_ = localChanged_;
    if (parent_ && parent_->modified_) {
        // The parent's comes after the own: a scale of 2 under a parent's 3 makes 6.
        composed_.concat(parent_->composed_);
        modified_ = true;
    }
    if (!sprite_) return;
    sprite_->invalidate();
    for (GameSprite* child : sprite_->gameSpriteChildren())
        if (child->matrix) child->matrix->modify();
}
