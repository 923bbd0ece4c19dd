#pragma once

#include <deque>

#include "base/Quadratic.h"
#include "base/SimulationSignal.h"
#include "moraki/Component.h"

class BaseInteract;
class ElasticViewport;
class GameRoot;
class Viewport;

// Timed flights of the camera, one after the other: to a canvas point and a scale, with a swell in between. A drag
// of the player ends all of them.
class ZoomAndPan : public Behavior {
public:
    static constexpr ComponentKey<ZoomAndPan> key{"ZoomAndPan"};

    // The farther the way, the higher it rises.
    void bouncePanWithDistanceRatio(double x, double y, double viewportScale, double scalePeak, int millisecond);
    // Rises to this scale half way.
    void bouncePanWithMaxScale(double x, double y, double viewportScale, double maxScale, int millisecond);
    void bouncePanDirect(double x, double y, double viewportScale, int millisecond);
    void reset() override;
    bool userCanDisable = true;
    SimulationSignal<> panningFinished;

    // The clock has jumped: a running flight goes on where it was.
    void shift(int milliseconds) { endTime_ += milliseconds, halfTime_ += milliseconds; }

    void bind() override;
    void config() override;
    void update() override;
    void destroy() override;

protected:
    void start() override;
    void stop() override;

private:
    enum class Profile { distance, maxScale, direct };
    struct ZoomPoint {
        double x, y, viewportScale;
        int duration;
        Profile profile;
        double peakZoom;
    };
    void add(const ZoomPoint& point);
    void disableWithDrag();
    void dragged();
    void takeOff();
    double scaleInPlace(int now) const;

    GameRoot* root_ = nullptr;
    Viewport* viewport_ = nullptr;
    BaseInteract* interact_ = nullptr;
    ElasticViewport* elastic_ = nullptr;
    std::deque<ZoomPoint> points_;
    bool hooked_ = false;

    ZoomPoint flight_{};
    bool inPlace_ = false;
    int endTime_ = 0, halfTime_ = 0;  // ms of game time
    double startX_ = 0, startY_ = 0, startScale_ = 0, middleScale_ = 0;
    Quadratic scaleOverDistance_;  // that is still to go
};
