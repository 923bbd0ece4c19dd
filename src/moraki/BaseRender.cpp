/*
 * Keeps the root and its viewport, which must be set before bind().
 */
#include "moraki/BaseRender.h"

#include "moraki/GameRoot.h"

void BaseRender::bind() {
    gameRoot_ = &GameRoot::of(*owner());
    viewport_ = gameRoot_->viewport;
}
