#include "city/BaseUnitAI.h"

#include "base/RandomLooks.h"
#include "city/CanvasGameRoot.h"
#include "city/FieldManager.h"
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

std::vector<ActionFrame> actionFrames(std::initializer_list<int> pictures) {
    std::vector<ActionFrame> frames;
    for (int picture : pictures) frames.push_back({.index = picture});
    return frames;
}

Point randomDoorPoint(const CanvasGameRoot& root) {
    const auto coordinate = [] { return (randomLooks().next() * 2 - 1) * FieldManager::EXTENT; };
    const double x = coordinate(), y = coordinate();
    return root.fieldManager()->getDoorPosition({x, y});
}
