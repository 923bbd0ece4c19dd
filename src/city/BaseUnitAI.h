#pragma once

#include "city/Parts.h"
#include "city/UnitAnimation.h"

class CityComponent;

// The mind of a unit. It has exactly one.
class BaseUnitAI : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<BaseUnitAI> key{"BaseUnitAI"};
    using SpritePart::SpritePart;

    // What its body can do. Filled when it is bound.
    UnitAnimation::Actions rawActions;

    void bind() override;

protected:
    int gameTime() const;
    bool isInTheWay() const;  // a building was put down where it stands

    UnitAnimation* animation = nullptr;
    UnitMovement* movement = nullptr;
};

// The frames of an action, by the numbers of their pictures.
std::vector<ActionFrame> actionFrames(const std::vector<int>& pictures);
// How a unit stands and moves; the rest is the matter of its mind.
UnitAnimation::Actions standAndMove(int unitId, const std::shared_ptr<NumberContainer>& pace = nullptr);

// Somewhere in the city; the door, where a building stands.
Point randomDoorPoint(const CanvasGameRoot& root);
