#pragma once

#include "base/Geometry.h"
#include "base/SimulationSignal.h"
#include "moraki/Component.h"
#include "moraki/QueuedPan.h"

class BaseInteract;
class GameRoot;
class Viewport;

// The view coasts on after a flick and slows down.
class VelocityScreenPan : public Behavior {
public:
    static constexpr ComponentKey<VelocityScreenPan> key{"VelocityScreenPan"};

    // Canvas units a second, at scale 1.
    void addPanCommand(double velocityX, double velocityY);
    void reset() override;  // also forgets who waits for the end
    SimulationSignal<> panningFinished;

    void bind() override;
    void config() override;
    void update() override;

protected:
    void stop() override;

private:
    GameRoot* root_ = nullptr;
    Viewport* viewport_ = nullptr;
    Point velocity_;
    double elapsed_ = 0;  // seconds
};

// Pushes the view back when a drag, a flick or a pinch ends near the edge of the canvas, and turns the speed
// of a released finger into a coast. The steps of a wheel leave the view where the pointer wants it.
class ElasticViewport : public Attribute {
public:
    static constexpr ComponentKey<ElasticViewport> key{"ElasticViewport"};
    static constexpr double PAN_BOUND = 200;

    // Whether a released finger lets the view coast. It does not when it has carried something.
    bool velocityAvailable = true;

    void bind() override;
    void config() override;

protected:
    void start() override;
    void stop() override;

private:
    void measure();
    void mouseUp();
    void pinchEnded();
    void dragFinished();
    void panEnded(Point velocity);

    Viewport* viewport_ = nullptr;
    BaseInteract* interact_ = nullptr;
    VelocityScreenPan* velocityPan_ = nullptr;
    double left_ = 0, right_ = 0, top_ = 0, bottom_ = 0;
    bool pan_ = false;
};

// The view glides through a queue of canvas points: fast when far, slower as it comes close.
class AutoScreenPan : public QueuedPan<Point> {
public:
    static constexpr ComponentKey<AutoScreenPan> key{"AutoScreenPanning"};

    void addPoint(Point canvasPoint) { addLeg(canvasPoint); }
    void addPointToCenter();
    void update() override;

private:
    void begin(const Point& point) override;

    Point target_;  // where the camera's top left goes
    double lastDistance_ = -1;
};
