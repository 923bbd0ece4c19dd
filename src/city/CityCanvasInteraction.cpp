#include "city/CityCanvasInteraction.h"

#include <cmath>
#include <utility>

#include "base/Numbers.h"
#include "city/AdminTools.h"
#include "city/BattleParts.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CityEvents.h"
#include "city/FieldManager.h"
#include "city/Grids.h"
#include "city/MorakiNotifier.h"
#include "moraki/ScreenPan.h"
#include "moraki/Viewport.h"

// --- Camera only

void VarnCanvasInteraction::bind() {
    ScenePart::bind();
    userInteract = scene().userInteract;
}

void VarnCanvasInteraction::start() {
    userInteract->moveDrag.add(this, &VarnCanvasInteraction::dragged);
    userInteract->mouseDown.add(this, &VarnCanvasInteraction::stopGliding);
    userInteract->mouseDown.add(this, &VarnCanvasInteraction::onInteractDown);
    userInteract->mouseUp.add(this, &VarnCanvasInteraction::onInteractUp);
    userInteract->pinchGestureEnd.add(this, &VarnCanvasInteraction::pinched);
}

void VarnCanvasInteraction::stop() {
    userInteract->moveDrag.remove(this, &VarnCanvasInteraction::dragged);
    userInteract->mouseDown.remove(this, &VarnCanvasInteraction::stopGliding);
    userInteract->mouseDown.remove(this, &VarnCanvasInteraction::onInteractDown);
    userInteract->mouseUp.remove(this, &VarnCanvasInteraction::onInteractUp);
    userInteract->pinchGestureEnd.remove(this, &VarnCanvasInteraction::pinched);
}

void VarnCanvasInteraction::stopGliding() {
    scene().velocityScreenPanning->reset();
}

// Each finger of a pinch also moves by itself. Followed, it would throw the camera about.
void VarnCanvasInteraction::dragged() {
    if (!userInteract->isZooming()) onMoveDrag();
}

void VarnCanvasInteraction::onInteractDown() {
    scene().elasticViewport->velocityAvailable = true;
    moveProcess = pinchProcess = false;
}

void VarnCanvasInteraction::onMoveDrag() {
    const Point corner = userInteract->grabbedCanvasPoint() - userInteract->moveDiff();
    scene().viewport->moveTo(corner.x, corner.y);
    moveProcess = true;
}

Point VarnCanvasInteraction::groundUnderFinger() const {
    return scene().projectionCalculator->reverse(userInteract->projectedPosition());
}

// --- Battles

void CombatCanvasInteraction::onInteractUp() {
    BaseBattleManager* battle = scene().battleManager();
    if (!userInteract->isTap() || !battle) return;
    const Point at = groundUnderFinger();
    if (!scene().fieldManager()->field(at)) return;
    const AdminTools* tools = scene().get<AdminTools>();
    if (tools && tools->deploymentID() != 0)
        battle->deploy(tools->deploymentID(), at);
    else
        battle->deployByUser(at);
}

// --- The player's own city

GameSprite* CityCanvasInteraction::buildingUnderFinger() const {
    const FieldManager* ground = scene().fieldManager();
    return ground ? ground->buildingSeenAt(groundUnderFinger()) : nullptr;
}

BuildingInteractive* CityCanvasInteraction::interactive() const {
    return grabbed_ ? grabbed_->get<BuildingInteractive>() : nullptr;
}

void CityCanvasInteraction::updateGrabbedBuilding(GameSprite* building, bool isSilhouette,
                                                  bool isCanvasCall) {
    if (buildMode_) return;
    if (BuildingInteractive* before = interactive()) before->unSelect();
    panProcess_ = true;  // it is taken out of the player's hand
    grabbed_ = hold(building);
    if (!building) return;
    interactive()->silhouette = isSilhouette;
    interactive()->onClick(isCanvasCall);
    // A full mine is emptied instead, and the tutorial may forbid it.
    if (grabbed_ && !interactive()->isSelected()) grabbed_ = nullptr;
    if (!isSilhouette) showAboveItsButtons();
}

// What stands right behind them could be neither seen nor dragged. For all others the map stays.
void CityCanvasInteraction::showAboveItsButtons() {
    if (!grabbed_) return;
    constexpr double besideMiddle = 0.2, top = 0.8, free = 0.72;  // of the screen's width and height
    const double half = grabbed_->get<BuildingData>()->dio->baseSize / 2.0;
    const Point middle =
        scene().projectionCalculator->transform(Point3(*grabbed_->position->point + Point{half, half}));
    const Viewport& camera = *scene().viewport;
    const Rect& screen = camera.rect();
    if (std::abs(middle.x - camera.centerX()) > besideMiddle * screen.width ||
        middle.y < screen.y + top * screen.height)
        return;
    const double covered = middle.y - screen.y - free * screen.height;
    scene().autoScreenPanning->addPoint({camera.centerX(), camera.centerY() + covered});
}

void CityCanvasInteraction::unselectBuilding() {
    if (grabbed_ && !moveProcess) updateGrabbedBuilding(nullptr);
}

void CityCanvasInteraction::onInteractDown() {
    VarnCanvasInteraction::onInteractDown();
    GameSprite* touched = buildingUnderFinger();
    // What is being placed may lie below the signs of others.
    const bool meansScene = userInteract->cameFromSign() && !buildMode_;
    panProcess_ = !touched || touched != grabbed_.get() || meansScene;
    if (!panProcess_)
        interactive()->grabOffset = userInteract->projectedPosition() -
                                    scene().projectionCalculator->transform(*grabbed_->position->point);
    if (AdminTools* tools = grabbed_ ? nullptr : scene().get<AdminTools>())
        tools->mouseDown(groundUnderFinger());
}

void CityCanvasInteraction::onMoveDrag() {
    if (panProcess_ || !grabbed_) return VarnCanvasInteraction::onMoveDrag();
    if (!std::exchange(moveProcess, true)) {
        interactive()->grabbed();
        scene().elasticViewport->velocityAvailable = false;
        interactive()->moved();
    }
    const Point at =
        scene().projectionCalculator->reverse(userInteract->projectedPosition() - interactive()->grabOffset);
    interactive()->moveTo(toInt32(at.x), toInt32(at.y));
    if (buildMode_) scene().notifier->notify(CanvasOptionsPanelEvent::MOVE, {*grabbed_->position->projected});
}

void CityCanvasInteraction::onInteractUp() {
    if (pinchProcess && !moveProcess) return;
    if (!moveProcess && !buildMode_) {
        if (userInteract->isTap()) tapped();
        return;
    }
    const bool isDrop = !panProcess_ && grabbed_;
    moveProcess = false;
    if (!isDrop) return;
    interactive()->drop();
    if (!buildMode_) showAboveItsButtons();
}

void CityCanvasInteraction::tapped() {
    GameSprite* building = buildingUnderFinger();
    if (AdminTools* tools = grabbed_ ? nullptr : scene().get<AdminTools>())
        tools->mouseUp(groundUnderFinger(), building);
    const bool again = building && building == grabbed_.get();
    if (again && !interactive()->collided())
        updateGrabbedBuilding(nullptr);
    else if (building || grabbed_)
        updateGrabbedBuilding(building, false, true);
}

// --- Placing a new building

void CityCanvasInteraction::startBuildMode(GameSprite& silhouette) {
    updateGrabbedBuilding(&silhouette, true);
    buildMode_ = true;
    scene().city->get<Grids>()->placeHolderModeOn(*silhouette.get<BuildingData>());
    interactive()->moved();
}

void CityCanvasInteraction::stopBuildMode() {
    if (!std::exchange(buildMode_, false) || !grabbed_) return;
    interactive()->clearSilhouette();
    grabbed_ = nullptr;
}
