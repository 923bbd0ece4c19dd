#pragma once

namespace velum {

class DisplayObject;

// Two may want the same finger: a button wants the tap, the list below it wants to scroll. Whoever first sees
// what the player means claims the touch; the other lets go.
class TouchClaim {
public:
    static void claim(int touch, const DisplayObject& by);
    static void release(const DisplayObject& by);
    static bool isTaken(int touch);
    static bool isTakenFrom(int touch, const DisplayObject& from);
};

}  // namespace velum
