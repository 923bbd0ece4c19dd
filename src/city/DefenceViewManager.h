#pragma once

#include <array>
#include <memory>

#include "city/BaseUnitAI.h"
#include "city/BuildingViewManager.h"

// The archer on a tower or on the headquarters.
class ArcherFigure {
public:
    // Where he stands: at first, and by direction as soon as he has turned.
    struct Places {
        Point3 first;
        std::array<Point3, 6> byDirection;
    };
    static const Places ON_TOWER, ON_HEADQUARTERS;

    ArcherFigure(GameSprite& building, const Places& places);

    void turnTo(Point way);
    void turnOneStep(bool left);
    void setDirection(int direction);
    void startAttack();
    void stopAttack();
    int direction() const { return animation().direction(); }
    // Comes whenever an arrow leaves.
    SimulationSignal<>& hit() const;

private:
    UnitAnimation& animation() const { return *figure_->get<UnitAnimation>(); }
    std::shared_ptr<GameSprite> addPart(const std::string& rootName, double z);
    void stand();

    const Places& places_;
    std::shared_ptr<GameSprite> figure_;
};

// A tower, or the headquarters: what stands on it looks about and, in a battle, shoots.
class DefenceViewManager : public BuildingViewManager {
public:
    ArcherFigure* archer() const { return archer_.get(); }  // none, or not shown now
    GameSprite* crystal() const { return crystal_.get(); }  // of a curse tower

    void destroyedState() override;

protected:
    void addParts() override;
    void partsGone() override;

private:
    void addHeads();

    std::unique_ptr<ArcherFigure> archer_;
    std::shared_ptr<GameSprite> crystal_;
};
