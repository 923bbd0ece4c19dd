#include "moraki/BaseRender.h"

#include "moraki/GameRoot.h"

void BaseRender::bind() {
    gameRoot_ = static_cast<GameRoot*>(owner());
    viewport_ = gameRoot_->viewport;
}
