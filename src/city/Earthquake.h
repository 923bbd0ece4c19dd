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
    void endEarthquake() { disable(); }

    void update() override;

protected:
    void start() override;
    void stop() override;

private:
    void rest();

    Point rest_;  // the camera's top left without the shake
    double timeLeft_ = 0;
    double shock_ = 0;
};
