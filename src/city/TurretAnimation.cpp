/*
 * Turns a tower's head one picture at a time towards a wanted side. bind() collects the pictures
 * once, and addTurret() makes the sprite that shows them. changeDirection() sets the target and
 * the sense of turning and switches the behavior on; update() then makes a step per frameDuration
 * and dispatches turnFinished at the end. setDirection() goes to a side without steps.
 */
#include "city/TurretAnimation.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/SimulationMath.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/ViewManager.h"
#include "moraki/FpsSync.h"

namespace {

const TowerTypeVisualTypeDIO* visualOf(const Entity& tower) {
    const BuildingInfo& info = *tower.get<BuildingData>()->info;
    return info.towerType && info.towerType->towerTypeVisualTypeDIO ? &*info.towerType->towerTypeVisualTypeDIO
                                                                    : nullptr;
}

}  // namespace

// atan2 gives -pi to pi, which becomes -8 to 8; adding 14 makes it 6 to 22, so fmod gets no
// negative number. A way of (1, 0) gives 14.
int TurretAnimation::directionOf(Point way) {
    return toInt32(std::fmod(simulation::atan2(way.y, way.x) * (8 / simulation::pi) + 14, 16));
}

void TurretAnimation::bind() {
    SpritePart::bind();
    const TowerTypeVisualTypeDIO* visual = visualOf(*owner());
    if (!directions_.empty() || !visual || visual->towerTypeAssetVector.empty()) return;
    const GameRoot& root = scene();
    const auto picture = [&](int i) {
        return root.atlasReference(visual->towerTypeAssetVector.front().rootName + std::to_string(i));
    };
    for (int i = 0; i < visual->frames; ++i) directions_.push_back(picture(i));
    // The mirrored half runs backwards to close the circle: with 8 frames, side 8 mirrors picture
    // 7 and side 15 mirrors picture 0. A missing picture keeps its place as null, or the later
    // sides would shift.
    for (int i = visual->frames; i-- > 0;)
        directions_.push_back(picture(i) ? picture(i)->yReflect() : nullptr);
}

void TurretAnimation::addTurret() {
    if (turret_ || directions_.empty()) return;
    const TowerTypeAssetTypeDIO& head = visualOf(*owner())->towerTypeAssetVector.front();
    turret_ = CanvasSprites::add(*owner()->get<ViewManager>()->mainSpriteHolder, CanvasGameRoot::LAYER_MAIN,
                                 {.point = Point3(head.offsetPoint, head.zOrder),
                                  .projection = CanvasSprites::PROJECTION_OFFSET,
                                  .assetId = head.rootName + "0"});
    direction_ = 0;
}

void TurretAnimation::removeTurret() {
    disable();
    if (turret_) turret_->destroy();
    turret_ = nullptr;
}

void TurretAnimation::destroy() {
    removeTurret();
    Behavior::destroy();
}

// Towers look to sixteen sides, but there may be fewer pictures.
int TurretAnimation::shown(int direction) const {
    // Without pictures sideCount() is 0; the max avoids a division by zero and gives side 0.
    return direction % std::max(sideCount(), 1);
}

void TurretAnimation::changeDirection(int direction) {
    direction = shown(direction);
    // Picks the shorter way round. With 16 sides, from 14 to 2 it is 4 ahead, so it steps up
    // through 15 and 0; from 2 to 14 it is 12 ahead, so it steps down. Exactly half a circle goes
    // down.
    const int ahead = (direction - direction_ + sideCount()) % std::max(sideCount(), 1);
    step_ = ahead < sideCount() / 2 ? 1 : -1;
    target_ = direction;
    turnWait_ = frameDuration;
    enable();
}

void TurretAnimation::setDirection(int direction) {
    target_ = direction = shown(direction);
    if (!turret_) return;
    direction_ = direction;
    showDirection();
}

void TurretAnimation::update() {
    turnWait_ -= scene().sync().elapsed;
    if (turnWait_ > 0) return;
    turnWait_ = frameDuration;
    if (direction_ == target_) {
        // Switched off before the signal, so that a listener may call changeDirection() and the
        // new turn stays enabled.
        disable();
        turnFinished.dispatch();
        return;
    }
    // Adding sideCount() keeps a step down from 0 positive: (0 + 16 - 1) % 16 is 15. Without
    // pictures both sides are 0 and update() has returned before this modulo.
    direction_ = (direction_ + sideCount() + step_) % sideCount();
    showDirection();
}

void TurretAnimation::showDirection() {
    if (!turret_) return;  // the data files may show the tower without it
    if (const AtlasReference* picture = directions_[static_cast<std::size_t>(direction_)])
        turret_->view->setAtlasReference(picture);
}
