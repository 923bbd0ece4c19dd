#pragma once

#include "base/Geometry.h"
#include "moraki/Component.h"

class GameRoot;

// Shakes the view. The scene itself stays where it is.
class Earthquake : public Behavior {
public:
    static constexpr ComponentKey<Earthquake> key{"Earthquake"};
    Earthquake() { startEnabled = false; }

    // The longer, the stronger. While the view shakes, the time is added, up to a limit.
    void startEarthquakeSecond(double seconds);
    void endEarthquake() { disable(); }

    void bind() override;
    void update() override;

protected:
    void start() override;
    void stop() override;

private:
    void rest();

    GameRoot* root_ = nullptr;
    Point rest_;  // the camera's top left without the shake
    double timeLeft_ = 0;
    double shock_ = 0;
};
