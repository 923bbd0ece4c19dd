#pragma once

#include "base/Signal.h"
#include "context/Mediator.h"
#include "ui/TwoPassLayout.h"
#include "velum/Container.h"
#include "velum/Touch.h"

// The base of everything that the interface puts together: screens, layers, windows, rows, skins.
//
// Children are made once, in the constructor or in an initLayout() of the derived class; drawLayout() places
// them.
class MPSprite : public velum::Container, public View, public TwoPassLayout {
public:
    enum class State { none, up, down };

    Signal<> tapped;  // a touch that began on it has ended, wherever

    // Whether it gives way under the finger.
    bool isAnimated() const { return animated_; }
    void setAnimated(bool animated) { animated_ = animated; }

    void setX(double x) override;
    void setY(double y) override;

protected:
    void onTouch(const velum::TouchEvent& event) override;
    Point restPosition() const { return rest_; }

private:
    void setState(State state);
    bool isTweened() const;

    State state_ = State::none;
    bool animated_ = false;
    Point rest_;  // where a press starts from and returns to
    int heldBy_ = -1;
};
