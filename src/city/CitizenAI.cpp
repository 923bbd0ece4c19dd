#include "city/CitizenAI.h"

#include <cmath>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/CanvasGameRoot.h"
#include "city/CityComponent.h"
#include "city/FieldManager.h"
#include "city/UnitData.h"
#include "city/UnitViewManager.h"
#include "data/TypeIds.h"
#include "moraki/AnimationEffects.h"

namespace {

constexpr double border = FieldManager::EXTENT + 1;
constexpr double disappearDistance = 1.5;

bool coin() {
    return randomLooks().next() < 0.5;
}

}  // namespace

void CitizenAI::bind() {
    BaseUnitAI::bind();
    rawActions = standAndMove(UnitType::CITIZEN, pace_);
}

void CitizenAI::config() {
    if (initialized) return;
    BaseUnitAI::config();
    sprite()->position->movePoint(randomDoorPoint(scene()));
}

// --- What the city tells

void CitizenAI::hqReady() {
    hqReadyTime_ = gameTime();
    if (stockNeeded_ && coin()) showBox(false);
    status_ = Status::NONE;
    waitUntil(hqReadyTime_);  // the other buildings are still to come
}

void CitizenAI::hqChanged() {
    if (status_ == Status::CARRY_BOX) carryBox();
}

void CitizenAI::stockNotNeeded() {
    constexpr int justBegun = 3000;
    stockNeeded_ = false;
    if (status_ == Status::CONFUSED || gameTime() >= hqReadyTime_ + justBegun) return;
    disable();
    nextJob();
}

void CitizenAI::scare() {
    scared_ = true;
    pace_->value = 2;
    owner()->get<UnitData>()->haste = 2;
    movement->bind();  // which reads the speed
    disable();
    const Point here = *sprite()->position->point;
    if (FieldManager::EXTENT - std::abs(here.x) < FieldManager::EXTENT - std::abs(here.y))
        leaveAt({here.x > 0 ? border : -border, here.y}, {here.x > 0 ? 1.0 : -1.0, 0});
    else
        leaveAt({here.x, here.y > 0 ? border : -border}, {0, here.y > 0 ? 1.0 : -1.0});
}

// --- Jobs

void CitizenAI::nextJob() {
    if (!stockNeeded_) {
        if (box_) showBox(false);
        wander();
    } else if (randomLooks().next() <= 0.2) {
        wander();
    } else if (box_) {
        carryBox();
    } else {
        getBox();
    }
}

void CitizenAI::wander() {
    walkTo(randomDoorPoint(scene()), &CitizenAI::idleTurn);
}

void CitizenAI::idleTurn() {
    status_ = Status::WAIT;
    animation->turnOneStep(coin());
    waitUntil(gameTime() + toInt32(500 + randomLooks().next() * 500));
}

void CitizenAI::carryBox() {
    const std::optional<Point>& door = scene().cityComponent()->hqDoor;
    if (!door) return wander();
    status_ = Status::CARRY_BOX;
    walkTo(*door, &CitizenAI::arrivedToHQ);
}

void CitizenAI::arrivedToHQ() {
    status_ = Status::ON_HQ_DOOR;
    animation->setDirection(7);
    waitUntil(gameTime() + 500);
}

void CitizenAI::getBox() {
    const double along = (randomLooks().next() * 2 - 1) * FieldManager::EXTENT;
    const double side = coin() ? 1 : -1;
    if (coin())
        leaveAt({along, side * border}, {0, side});
    else
        leaveAt({side * border, along}, {side, 0});
}

// Out of the city and back with a box.
void CitizenAI::leaveAt(Point at, Point outward) {
    status_ = Status::GET_BOX;
    boxPoint_ = at;
    boxDisappearPoint_ = at + outward * disappearDistance;
    walkTo(boxPoint_, &CitizenAI::arrivedToBorder);
}

void CitizenAI::arrivedToBorder() {
    status_ = Status::CONFUSED;
    walkTo(boxDisappearPoint_, &CitizenAI::disappeared);
    fade(0xFFFFFF00);
}

void CitizenAI::disappeared() {
    if (scared_) return sprite()->destroy();
    showBox(true);
    walkTo(boxPoint_, &CitizenAI::nextJob);
    fade(0xFFFFFFFF);
}

// --- Waiting

void CitizenAI::waitUntil(int time) {
    nextUpdate_ = time;
    enable();
}

void CitizenAI::update() {
    const bool hasToGo = isInTheWay();
    if (nextUpdate_ > gameTime() && !hasToGo) return;
    if (status_ == Status::WAIT && !hasToGo && coin()) return idleTurn();
    disable();
    if (status_ == Status::ON_HQ_DOOR) showBox(false);
    nextJob();
}

void CitizenAI::clockJumped(std::int32_t, std::int32_t gameTime) {
    nextUpdate_ = wrappingSum(nextUpdate_, gameTime);
    hqReadyTime_ = wrappingSum(hqReadyTime_, gameTime);
}

// --- The body

void CitizenAI::walkTo(Point target, Step arrived) {
    movement->moveToPoint(Point3(target));
    arrived_ = arrived;
    movement->movementFinished.addOnce(this, [this](GameSprite&) { (this->*arrived_)(); });
}

void CitizenAI::showBox(bool shown) {
    box_ = shown;
    owner()->get<UnitViewManager>()->showBox(shown);
}

void CitizenAI::fade(std::uint32_t color) {
    GameSprite& body = *owner()->get<UnitViewManager>()->mainSpriteHolder;
    if (!mainFilter_) mainFilter_ = body.filter->applyFilter();
    scene().gradientFilterAnimation->addGradientAnimation(body, color, 30, mainFilter_);
}
