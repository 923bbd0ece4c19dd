#pragma once

#include <memory>

// For views that place their own children. Call validateLayout() after every change that may have changed a
// size: it places them at once, and again in the next frame, when controls have measured themselves.
class TwoPassLayout {
public:
    TwoPassLayout() : self_(std::make_shared<TwoPassLayout*>(this)) {}
    TwoPassLayout(const TwoPassLayout&) = delete;
    TwoPassLayout& operator=(const TwoPassLayout&) = delete;
    virtual ~TwoPassLayout() { *self_ = nullptr; }

    void validateLayout();

    // Once a frame: the second placing of all that asked for it.
    static void drawWaitingLayouts();

protected:
    // Only places children, by their present sizes, and may run as often as it likes.
    virtual void drawLayout() {}

private:
    std::shared_ptr<TwoPassLayout*> self_;  // for the queue, which a constructor may already join
};
