/*
 * Connects a unit's mind with the body it steers, and supplies pieces that minds share. bind must
 * have run before animation or movement is used. standAndMove builds the two common actions from
 * the table of unit kinds, and randomDoorPoint picks a place to go to.
 */
#include "city/BaseUnitAI.h"

#include "base/RandomLooks.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/FieldManager.h"
#include "city/UnitData.h"
#include "city/UnitKinds.h"
#include "moraki/FpsSync.h"

void BaseUnitAI::bind() {
    SpritePart::bind();
    animation = owner()->get<UnitAnimation>();
    movement = owner()->get<UnitMovement>();
}

int BaseUnitAI::gameTime() const {
    return scene().sync().currentGameTime;
}

bool BaseUnitAI::isInTheWay() const {
    const Field* cell = scene().fieldManager()->field(*sprite()->position->point);
    // A trap does not count, nor does a point without a field.
    return cell && cell->building && !cell->building->get<BuildingData>()->info->isTrap();
}

std::vector<ActionFrame> actionFrames(const std::vector<int>& pictures) {
    std::vector<ActionFrame> frames;
    for (int picture : pictures) frames.push_back({.index = picture});
    return frames;
}

UnitAnimation::Actions standAndMove(int unitId, const std::shared_ptr<NumberContainer>& pace) {
    const UnitKind* kind = UnitKind::of(unitId);
    // An unknown unit gets no actions. The pace modifies only the moving, not the standing.
    if (!kind) return {};
    return {std::make_shared<Action>("Stand", kind->standing.duration, actionFrames(kind->standing.numbers)),
            std::make_shared<Action>("Move", kind->moving.duration, actionFrames(kind->moving.numbers),
                                     Action::Options{.modifier = pace})};
}

Point randomDoorPoint(const CanvasGameRoot& root) {
    // Stretches 0 to 1 into -EXTENT to EXTENT: 0.75 gives half of EXTENT.
    const auto coordinate = [] { return (randomLooks().next() * 2 - 1) * FieldManager::EXTENT; };
    const double x = coordinate(), y = coordinate();
    return root.fieldManager()->getDoorPosition({x, y});
}
