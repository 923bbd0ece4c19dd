#pragma once

#include "base/Quadratic.h"
#include "moraki/QueuedPan.h"

// A flight of the camera to a canvas point and a scale, with a swell in between.
struct ZoomPoint {
    enum class Profile { distance, maxScale, direct };
    double x = 0, y = 0, viewportScale = 1;
    int duration = 0;  // ms of game time
    Profile profile = Profile::direct;
    double peakZoom = 0;
};

class ZoomAndPan : public QueuedPan<ZoomPoint> {
public:
    static constexpr ComponentKey<ZoomAndPan> key{"ZoomAndPan"};

    // The farther the way, the higher it rises.
    void bouncePanWithDistanceRatio(double x, double y, double viewportScale, double scalePeak,
                                    int millisecond) {
        addLeg({x, y, viewportScale, millisecond, ZoomPoint::Profile::distance, scalePeak});
    }
    // Rises to this scale half way.
    void bouncePanWithMaxScale(double x, double y, double viewportScale, double maxScale, int millisecond) {
        addLeg({x, y, viewportScale, millisecond, ZoomPoint::Profile::maxScale, maxScale});
    }
    void bouncePanDirect(double x, double y, double viewportScale, int millisecond) {
        addLeg({x, y, viewportScale, millisecond, ZoomPoint::Profile::direct, 0});
    }

    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

protected:
    void stop() override;

private:
    void begin(const ZoomPoint& point) override;
    double scaleAt(int now) const;
    double scaleInPlace(int now) const;

    ZoomPoint flight_;
    bool inPlace_ = false, hasArrived_ = false;
    int endTime_ = 0, halfTime_ = 0;  // ms of game time
    double oneDp_ = 1;                // when the flight began: its scales are of that screen
    double startX_ = 0, startY_ = 0, startScale_ = 0, middleScale_ = 0;
    Quadratic scaleOverDistance_;  // that is still to go
};
