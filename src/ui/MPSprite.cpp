#include "ui/MPSprite.h"

void MPSprite::onTouch(const velum::TouchEvent& event) {
    using velum::TouchPhase;
    if (heldBy_ >= 0) {
        const velum::Touch* held = event.touchOn(*this, heldBy_);
        if (held && held->phase == TouchPhase::ended) heldBy_ = -1;
        if (held && held->phase != TouchPhase::began && held->phase != TouchPhase::unchanged)
            setState(State::up);
    } else if (const velum::Touch* begun = event.touchOn(*this, TouchPhase::began)) {
        heldBy_ = begun->id;
        setState(State::down);
    } else {
        setState(State::up);
    }
    if (event.isTapOn(*this)) tapped.dispatch();
}

void MPSprite::setState(State state) {
    if (state_ == state) return;
    const State before = std::exchange(state_, state);
    if (!animated_) return;
    if (state == State::down)
        squeeze();
    else if (before == State::down)
        springBack();
}
