#include "city/BaseUnitAI.h"

#include <algorithm>

#include "base/RandomLooks.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/FieldManager.h"
#include "city/UnitData.h"
#include "moraki/FpsSync.h"

void BaseUnitAI::bind() {
    ownerSprite = static_cast<GameSprite*>(owner());
    canvasRoot = static_cast<CanvasGameRoot*>(ownerSprite->gameRoot);
    animation = owner()->get<UnitAnimation>();
    movement = owner()->get<UnitMovement>();
}

int BaseUnitAI::gameTime() const {
    return canvasRoot->sync().currentGameTime;
}

bool BaseUnitAI::isInTheWay() const {
    const Field* cell = canvasRoot->fieldManager()->field(*ownerSprite->position->point);
    return cell && cell->building && !cell->building->get<BuildingData>()->info->isTrap();
}

std::vector<ActionFrame> actionFrames(const std::vector<int>& pictures) {
    std::vector<ActionFrame> frames;
    for (int picture : pictures) frames.push_back({.index = picture});
    return frames;
}

UnitAnimation::Actions standAndMove(int unitId, const std::shared_ptr<NumberContainer>& pace) {
    struct Row {
        int unitId;
        double standDuration;  // logical frames of a picture
        std::vector<int> standing;
        double moveDuration;
        std::vector<int> moving;
    };
    static const std::vector<int> upwards{1, 2, 3, 4, 5, 6, 7, 8}, downwards{7, 6, 5, 4, 3, 2, 1, 0},
        hovering{0, 1, 2, 3, 4, 5, 6, 7};
    static const Row rows[] = {
        {UnitType::SEEKER, 30, {16, 15}, 5, downwards},
        {UnitType::KETHERAN_DA_DORVALE, 10, hovering, 5, hovering},
        {UnitType::RANGER, 400, {0}, 6, upwards},
        {UnitType::GRUNT, 400, {0}, 6, upwards},
        {UnitType::BLADE, 400, {0, 16}, 6, upwards},
        {UnitType::VALKYRIE, 400, {0}, 6, upwards},
        {UnitType::DOC, 40, {15, 16}, 6, downwards},
        {UnitType::HAMMER, 30, {13, 14, 15, 14}, 6, {1}},
        {UnitType::CITIZEN, 400, {0}, 6, upwards},
    };
    const auto row =
        std::find_if(std::begin(rows), std::end(rows), [&](const Row& r) { return r.unitId == unitId; });
    if (row == std::end(rows)) return {};
    return {std::make_shared<Action>("Stand", row->standDuration, actionFrames(row->standing)),
            std::make_shared<Action>("Move", row->moveDuration, actionFrames(row->moving),
                                     Action::Options{.modifier = pace})};
}

Point randomDoorPoint(const CanvasGameRoot& root) {
    const auto coordinate = [] { return (randomLooks().next() * 2 - 1) * FieldManager::EXTENT; };
    const double x = coordinate(), y = coordinate();
    return root.fieldManager()->getDoorPosition({x, y});
}
