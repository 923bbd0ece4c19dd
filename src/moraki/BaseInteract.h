#pragma once

#include <functional>
#include <optional>

#include "base/Geometry.h"
#include "base/SimulationSignal.h"
#include "moraki/Component.h"

class GameRoot;
class Viewport;

// What the player's fingers do to the scene, in canvas units. A touch gives, in this order: mouseDown,
// dragStarted with its first move, moveDrag with each move once it has gone beyond dragThreshold, mouseUp,
// and click if it never went so far. What lies under it is for the listeners to find out. Another finger's
// tap comes in between with its own mouseDown, mouseUp and click, and then the resting one's mouseDown again.
class BaseInteract : public Behavior {
public:
    static constexpr ComponentKey<BaseInteract> key{"BaseInteract"};

    SimulationSignal<> mouseDown, mouseUp, click, dragStarted, moveDrag;
    SimulationSignal<Point> panGestureEnd;  // the speed of release: px per second, y upwards
    SimulationSignal<> pinchGestureEnd;

    // --- While a signal is heard.
    bool isTap() const { return finger_.down && finger_.underDragThreshold && !zooming_; }  // as yet
    bool isDragging() const { return finger_.dragging; }
    bool isZooming() const { return zooming_; }
    bool zoomsByWheel() const { return zoomsByWheel_; }                    // or has just done so
    Point stagePosition() const { return finger_.stagePosition; }          // units of the interface
    Point renderPosition() const { return finger_.renderPosition; }        // from the camera's top left
    Point projectedPosition() const { return finger_.projectedPosition; }  // on the canvas
    // The camera's top left when the drag began.
    Point grabbedCanvasPoint() const { return finger_.grabbedCanvas; }
    Point moveDiff() const { return finger_.moveDiff; }  // how far the drag has gone
    // It began on a sign, so it means the scene, and nothing that stands there.
    bool cameFromSign() const { return finger_.cameFromSign; }

    // --- What the machine tells, in px of the native stage. A move to the same point comes before each down.
    void pointerDown();
    void pointerMoved(Point position);
    void pointerUp();
    void pointerLost();               // the up that follows is no tap
    void furtherTap(Point position);  // by another finger, while this one rests or is not there
    void panEnded(Point velocity);
    // A ratio above 1 zooms in. Only the pointer has said beforehand whose the place is.
    void pinchMoved(Point position, double ratio, bool fromWheel = false, bool hasPointer = true);
    void pinchEnded();

    // --- The interface above the scene. Without one each touch is the scene's.
    // What a touch at a point of the stage meets. A sign over the scene takes taps only: drags and the wheel
    // go through it.
    enum class Meets { scene, sign, interface };
    std::function<Meets(Point stagePosition)> meets;
    // It takes no touches while the scene is dragged or zoomed.
    std::function<void(bool touchable)> setInterfaceTouchable;
    double dragThreshold = 20;          // px that a finger goes before it drags the scene
    double slipOfATap = dragThreshold;  // and before it no longer taps a sign

    void bind() override;
    void destroy() override;

private:
    Meets metAt(Point stagePosition) const;
    void press();
    void takeInterface();
    void drop();

    GameRoot* root_ = nullptr;
    Viewport* viewport_ = nullptr;
    // One finger, from its down to its up.
    struct Finger {
        Point position, pressed;  // px
        Point stagePosition, renderPosition, projectedPosition;
        Point grabbedScreen, grabbedCanvas, moveDiff;
        bool onCanvas = false;
        std::optional<Point> onSign;  // px; where it rests on a sign that may still become a drag
        bool cameFromSign = false;
        bool down = false;
        bool dragging = false;
        bool underDragThreshold = false;
    } finger_;
    Point grabbedZoom_;
    bool zooming_ = false;
    bool zoomsByWheel_ = false;
    bool holdsOn_ = false;  // the wheel turns while a finger is down, which then goes on with its drag
};

// What happens to a sprite that is selected by a tap.
class BaseInteractive : public Attribute {
public:
    static constexpr ComponentKey<BaseInteractive> key{"BaseInteractive"};
    virtual void onClick(bool isCanvasCall = false) { static_cast<void>(isCanvasCall); }
};
