#pragma once

#include "base/Clock.h"
#include "velum/Frames.h"

// A screen that nobody sees, with a clock that stands until it is moved.
class Screen {
public:
    explicit Screen(double width = 1136, double height = 640)
        : velum_(open({width, height})), stage(velum_.stage()) {
        frames_ += showFrames(velum_);
    }
    ~Screen() { useClock(nullptr); }

    // One frame, so many seconds after the last one.
    void frame(double seconds = 0) {
        clock.advance(static_cast<std::int64_t>(seconds * 1000));
        platform::theLoop().turn();
    }
    platform::Picture picture() {
        frame();
        return platform::theStage().screenshot();
    }

    DrivenClock clock;

private:
    velum::Velum::Options open(Size size) {
        useClock(&clock);
        platform::theStage().open({.width = 1136, .height = 640, .offscreen = true});
        return {.stage = size, .viewport = {1136, 640}};
    }
    velum::Velum velum_;
    Connections frames_;

public:
    velum::Stage& stage;
    velum::Juggler& juggler() { return velum_.juggler(); }
    velum::Velum& velum() { return velum_; }
};
