#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "base/Geometry.h"

namespace platform {

// A finger, or the mouse while its button is held.
struct Touch {
    enum class Phase { began, moved, ended };
    int id = 0;  // 0 is the pointer, whose downs, moves and ups the stage also tells by themselves
    Phase phase = Phase::began;
    Point position;  // native px
};

// A pan of the pointer, a pinch of two fingers, or a step of the wheel, which is a pinch of its own.
struct Gesture {
    enum class Kind { panMove, panEnd, pinchMove, pinchEnd };
    Kind kind;
    Point position;  // of the pointer, or between the two fingers; native px
    // panEnd: the speed of release in native px per second, y *upwards*.
    // pinchMove: y is the zoom since the pinch event before, above 1 when the fingers part.
    Point velocity;
    double wheelSteps = 0;   // not 0 if it comes from the wheel
    bool hasPointer = true;  // false for a pinch of two further fingers
};

// Sees gestures in touches. Its reports come before the touch that causes them is told to anybody else.
class GestureRecognizer {
public:
    // A touch pans once it has left its first point by more than the threshold on either axis, and two pinch
    // once their distance has changed by more. Until then they may both be taps.
    GestureRecognizer(double threshold, std::function<void(const Gesture&)> report)
        : threshold_(threshold), report_(std::move(report)) {}

    void setThreshold(double px) { threshold_ = px; }
    void feed(const Touch& touch);
    void wheel(Point position, double steps);

private:
    struct Finger {
        int id;
        Point position;
        Point start;  // where it was when a finger last came or went
    };
    struct Sample {
        std::int64_t time;
        Point position;
    };
    void begin(const Touch& touch);
    void move(const Touch& touch);
    void end(const Touch& touch);
    void choosePair();
    Point releaseSpeed(Point position) const;
    void report(Gesture::Kind kind, Point position, Point velocity = {});

    double threshold_;
    std::function<void(const Gesture&)> report_;
    std::vector<Finger> fingers_;  // the newest first, but before them the two that pinch
    Point panStart_;
    bool mayPan_ = false, pans_ = false, pinches_ = false;
    double pinchDistance_ = 0;
    std::array<Sample, 16> samples_{};  // the latest moves, in a ring
    std::size_t sampleCount_ = 0;
};

}  // namespace platform
