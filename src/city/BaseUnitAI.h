#pragma once

#include "city/UnitAnimation.h"
#include "moraki/Component.h"

class CanvasGameRoot;
class CityComponent;

// The mind of a unit. It has exactly one.
class BaseUnitAI : public Behavior {
public:
    static constexpr ComponentKey<BaseUnitAI> key{"BaseUnitAI"};
    using Behavior::Behavior;

    // What its body can do. Filled when it is bound.
    UnitAnimation::Actions rawActions;

    void bind() override;

protected:
    int gameTime() const;

    GameSprite* ownerSprite = nullptr;
    CanvasGameRoot* canvasRoot = nullptr;
    UnitAnimation* animation = nullptr;
    UnitMovement* movement = nullptr;
};

// The frames of an action, by the numbers of their pictures.
std::vector<ActionFrame> actionFrames(std::initializer_list<int> pictures);

// Somewhere in the city; the door, where a building stands.
Point randomDoorPoint(const CanvasGameRoot& root);
