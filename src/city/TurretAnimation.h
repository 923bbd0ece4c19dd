#pragma once

#include <memory>
#include <vector>

#include "base/SimulationSignal.h"
#include "city/Parts.h"

// The head of a tower that turns step by step. It has pictures of half a circle; the rest are the same in a
// mirror.
class TurretAnimation : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<TurretAnimation> key{"TurretAnimation"};
    TurretAnimation() { startEnabled = false; }

    // The direction of a way over the ground, if there are sixteen.
    static int directionOf(Point way);

    void changeDirection(int direction);  // turnFinished follows, also if it looks there already
    void setDirection(int direction);     // at once and silently
    int direction() const { return direction_; }
    int sideCount() const { return static_cast<int>(directions_.size()); }
    SimulationSignal<> turnFinished;
    double frameDuration = 4;  // logical frames of a step

    // For the building's view.
    void addTurret();
    void removeTurret();
    bool isShown() const { return turret_ != nullptr; }

    void bind() override;
    void update() override;
    void destroy() override;

private:
    int shown(int direction) const;
    void showDirection();

    std::vector<const AtlasReference*> directions_;
    std::shared_ptr<GameSprite> turret_;
    int direction_ = 0, target_ = 0;
    int step_ = 1;
    double turnWait_ = 0;
};
