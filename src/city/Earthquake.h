#pragma once

#include "base/Geometry.h"
#include "city/Parts.h"

// Shakes the view. The scene itself stays where it is.
class Earthquake : public ScenePart<Behavior> {
public:
    static constexpr ComponentKey<Earthquake> key{"Earthquake"};
    Earthquake() { startEnabled = false; }

    // The longer, the stronger. While the view shakes, the time is added, up to a limit.
    void startEarthquakeSecond(double seconds);
    void startEarthquake();  // until it is ended
    void endEarthquake() { disable(); }

    void update() override;

protected:
    void start() override;
    void stop() override;

private:
    void rest();
    void followCamera();

    Point rest_;    // the camera's top left without the shake
    Point shaken_;  // and with it, as the last step left it
    double timeLeft_ = 0;
    double shock_ = 0;
};
