#pragma once

#include "base/Signal.h"
#include "context/Mediator.h"
#include "ui/PressAnimation.h"
#include "ui/TwoPassLayout.h"
#include "velum/Container.h"
#include "velum/Touch.h"

// The base of everything that the interface puts together: screens, layers, windows, rows, skins.
//
// Children are made once, in the constructor or in an initLayout() of the derived class; drawLayout() places
// them.
class MPSprite : public PressAnimation<velum::Container>, public View, public TwoPassLayout {
public:
    enum class State { none, up, down };

    Signal<> tapped;  // a touch has come and gone on it, and was no drag

    // Whether it gives way under the finger.
    void setAnimated(bool animated) { animated_ = animated; }

protected:
    void onTouch(const velum::TouchEvent& event) override;
    void onStageResized(Size) override { validateLayout(); }

private:
    void setState(State state);

    State state_ = State::none;
    bool animated_ = false;
    int heldBy_ = -1;
};
