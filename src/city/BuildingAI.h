#pragma once

#include "city/BuildingViewManager.h"
#include "city/Parts.h"

// What a building does by itself. In a battle, another one takes the place of the idle one.
class BuildingAI : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<BuildingAI> key{"BuildingAI"};
    using SpritePart::SpritePart;

    // The building now fights for the other side.
    virtual void refreshStatus() {}

    void bind() override;

protected:
    BuildingViewManager* buildingViewManager = nullptr;
};

// The archers of towers and headquarters look about now and then.
class ArcherAICity : public BuildingAI {
public:
    void config() override;
    void update() override;

private:
    double wait_ = 0;  // passes
};

// So do the turrets.
class TurretAICity : public BuildingAI {
public:
    void config() override;
    void update() override;
    void destroy() override;

private:
    std::shared_ptr<class TurretAnimation> turret_;  // which goes first when the tower falls
    double wait_ = 0;                                // passes, while it does not turn
};
