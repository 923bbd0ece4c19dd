/*
 * Scales a control by tweens while its middle stays in place: rest_ is where the owner put it,
 * shift_ the correction that the present scale needs.
 */
#pragma once

#include "velum/Velum.h"

// Gives way under the finger and springs back, about its middle. Whoever places it anew meanwhile decides
// where it ends.
template <class Base>
class PressAnimation : public Base {
public:
    using Base::Base;

    void setX(double x) override {
        rest_.x = x;
        Base::setX(x + shift_.x);
    }
    void setY(double y) override {
        rest_.y = y;
        Base::setY(y + shift_.y);
    }

protected:
    void squeeze() { growTo(0.9, 0.03); }
    void springBack() {
        growTo(1.1, 0.07).onEnd(*this, [this] { settle(); });
    }
    void settle() { growTo(1, 0.05); }

private:
    auto growTo(double scale, double seconds) {
        return velum::theJuggler()
            .tween(*this, seconds)
            .template to<&PressAnimation::grown, &PressAnimation::setGrown>(scale);
    }
    double grown() const { return this->scaleX(); }
    void setGrown(double scale) {
        this->setScale(scale);
        const Rect own = this->boundsThrough({});
        // A control 100 wide at scale 0.9 moves by 50 * 0.1 = 5, which keeps its middle still.
        shift_ = Point{own.x + own.width / 2, own.y + own.height / 2} * (1 - scale);
        // This goes through Base, because the class's own setX() would store the shifted place in
        // rest_.
        Base::setX(rest_.x + shift_.x);
        Base::setY(rest_.y + shift_.y);
    }

    Point rest_, shift_;
};
