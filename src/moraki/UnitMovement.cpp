/*
 * Moves units along waypoints, one step a pass, and tells listeners when they arrive. A walking
 * unit gets its waypoints from a search in the root's task queue, whose result comes later through
 * a signal; a flying one sets a single waypoint at once. The behavior is enabled only while there
 * is a way to go. An order first clears the old state, unless told otherwise, then sets target and
 * range, and then gets its way.
 */
#include "moraki/UnitMovement.h"

#include <cmath>
#include <utility>

#include "base/Numbers.h"
#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"

// --- UnitMovement

void UnitMovement::bind() {
    unitSprite_ = &GameSprite::of(*this);
    canvasRoot_ = unitSprite_->gameRoot;
    ownerPosition_ = owner()->get<Position>();
    unitAnimation_ = owner()->get<DirectedAnimation>();
    unitData_ = owner()->get<UnitTraits>();
}

void UnitMovement::config() {
    startEnabled = false;
    Behavior::config();
}

void UnitMovement::destroy() {
    Behavior::destroy();
    unitAnimation_ = nullptr;
}

// The base does nothing on either order; the walking and flying kinds override both.
void UnitMovement::moveToPoint(const Point3&, const Order&) {}
void UnitMovement::moveToSquare(int, int, int, Point, std::shared_ptr<const Point3>, double) {}

void UnitMovement::addWaypoint(const Point3& point) {
    act("Move");
    waypoints_.push_back(point);
    enable();
}

void UnitMovement::clearWaypoint(bool) {
    rangeSquare_ = 0;
    waypoints_.clear();
    act("Stand");
    // An order that clears drops the listeners too, so subscribe after giving it.
    movementFinished.removeAll();
    directionPending_ = true;
    disable();
}

void UnitMovement::setWaypoints(std::vector<Point3> points) {
    if (!owner()) return;
    directionPending_ = true;
    waypoints_ = std::move(points);
    // An empty way replaces the old one but starts nothing and announces no arrival.
    if (waypoints_.empty()) return;
    if (unitAnimation_ && unitAnimation_->actionName() != "Move") act("Move");
    enable();
}

void UnitMovement::aimAt(std::shared_ptr<const Point3> target, double range) {
    generalTarget_ = std::move(target);
    // Squared to compare with squared distances: a range of 3 is kept as 9. A range other than 0
    // needs a target, for update() reads it unchecked.
    rangeSquare_ = range * range;
}

void UnitMovement::act(std::string_view action) {
    if (unitAnimation_) unitAnimation_->setAction(action);
}

// --- UnitMovementWalk

void UnitMovementWalk::bind() {
    UnitMovement::bind();
    fighter_ = owner()->get<Fighter>();
    // From units a second to units a frame, as Fighter gives them: 3 a second at 60 frames is
    // 0.05.
    speedIdle_ = unitData_ ? unitData_->speed() / canvasRoot_->sync().fps : 0;
}

void UnitMovementWalk::clearWaypoint(bool wild) {
    UnitMovement::clearWaypoint(wild);
    // Even when the search goes on, path_ forgets it, so a later wild clear no longer reaches it.
    const std::shared_ptr<AreaPathFinder> search = std::exchange(path_, nullptr);
    if (wild && search) canvasRoot_->taskQueue->removeTask(search);
}

void UnitMovementWalk::moveToPoint(const Point3& target, const Order& order) {
    if (!owner()) return;
    // Must come before aimAt(), as clearing sets the range back to 0.
    if (order.clearExisting) clearWaypoint(true);
    // The new range counts at once, even while the unit still follows its old waypoints.
    aimAt(order.generalTarget ? order.generalTarget : std::make_shared<Point3>(target), order.range);
    look(std::make_shared<PointPathFinder>(canvasRoot_->pathGrid, cell(), target));
}

void UnitMovementWalk::moveToSquare(int x, int y, int baseSize, Point innerTarget,
                                    std::shared_ptr<const Point3> rangeTarget, double range) {
    if (!owner()) return;
    clearWaypoint(true);
    aimAt(std::move(rangeTarget), range);
    // With x = 10 and baseSize = 3 the square runs from 10 to 13.
    const IntBounds square{x, x + baseSize, y, y + baseSize};
    look(std::make_shared<AreaPathFinder>(canvasRoot_->pathGrid, cell(), square, innerTarget));
}

IntPoint UnitMovementWalk::cell() const {
    return {toInt32(ownerPosition_->point->x), toInt32(ownerPosition_->point->y)};
}

void UnitMovementWalk::look(std::shared_ptr<AreaPathFinder> search) {
    // The search may outlive the unit.
    const std::weak_ptr<Component> self = weak_from_this();
    const auto whileAlive = [self](auto action) {
        if (const auto component = self.lock()) action(static_cast<UnitMovementWalk&>(*component));
    };
    // Both listeners hold only a weak reference and do nothing once the unit is gone. Either
    // outcome empties path_, so it stands for a search still open.
    search->canceled.addOnce(
        this, [whileAlive](int) { whileAlive([](UnitMovementWalk& walk) { walk.path_ = nullptr; }); });
    search->finished.addOnce(this, [whileAlive](const std::vector<Point>& way, int) {
        whileAlive([&way](UnitMovementWalk& walk) {
            walk.setWaypoints({way.begin(), way.end()});
            walk.path_ = nullptr;
        });
    });
    path_ = search;
    canvasRoot_->taskQueue->addTask(std::move(search));
}

void UnitMovementWalk::update() {
    if (waypoints_.empty()) return disable();
    Point3& here = *ownerPosition_->point;
    const Point3 next = waypoints_.front();
    const double step = (fighter_ ? fighter_->movementSpeed() : speedIdle_) * canvasRoot_->sync().precise;
    const double dx = next.x - here.x, dy = next.y - here.y;

    // Turns once for each leg; the flag is set again whenever a waypoint is reached or the way
    // changes.
    if (std::exchange(directionPending_, false) && unitAnimation_) unitAnimation_->turn(dx, dy);

    if (rangeSquare_ != 0) {
        const double toX = generalTarget_->x - here.x, toY = generalTarget_->y - here.y;
        // Tested each pass, since the target may move. Height does not count: with a range of 3,
        // offsets of 2 and 2 give 8, which is within 9.
        if (toX * toX + toY * toY <= rangeSquare_) {
            if (unitAnimation_) unitAnimation_->faceTo(*generalTarget_);
            waypoints_.clear();
            directionPending_ = true;
            // The state is settled before the dispatch, so a listener can give the next order
            // without having it undone here.
            disable();
            movementFinished.dispatch(*unitSprite_);
            return;
        }
    }

    // Each axis by itself: a unit that is near in one of them only goes on.
    if (std::abs(dx) <= step && std::abs(dy) <= step) {
        // Lands exactly on the waypoint; what is left of the step is not carried into the next
        // leg.
        ownerPosition_->move(next.x, next.y);
        waypoints_.erase(waypoints_.begin());
        directionPending_ = true;
        if (!waypoints_.empty()) return;
        disable();
        act("Stand");
        movementFinished.dispatch(*unitSprite_);
        return;
    }
    // One axis is longer than the step here, so for a step of 0 or more the length is above 0 and
    // the unit cannot overshoot. With dx = 3, dy = 4 and a step of 0.5 it moves by 0.3 and 0.4.
    const double length = std::sqrt(dx * dx + dy * dy);
    ownerPosition_->move(here.x + dx / length * step, here.y + dy / length * step);
}

// --- UnitMovementFly

void UnitMovementFly::config() {
    UnitMovementWalk::config();
    // Lifts the unit to its height before any order comes.
    ownerPosition_->point->z = altitude();
    ownerPosition_->refreshPosition();
}

double UnitMovementFly::altitude() const {
    return unitData_ ? unitData_->standardAltitude() : 0;
}

void UnitMovementFly::moveToPoint(const Point3& target, const Order& order) {
    moveToPointWithZ(Point3(target, altitude()), order);
}

void UnitMovementFly::moveToPointWithZ(const Point3& target, const Order& order) {
    if (!owner()) return;
    if (order.clearExisting) clearWaypoint(true);
    aimAt(order.generalTarget ? order.generalTarget : std::make_shared<Point3>(target), order.range);
    // No search is needed: the target itself is the whole way, and it replaces what was left of
    // the old one.
    setWaypoints({target});
}

void UnitMovementFly::moveToSquare(int x, int y, int, Point, std::shared_ptr<const Point3> rangeTarget,
                                   double range) {
    if (!owner()) return;
    clearWaypoint(true);
    aimAt(std::move(rangeTarget), range);
    // Heads for the corner (x, y) itself, ignoring size and inner target; a range can end the
    // flight earlier.
    addWaypoint(Point3(x, y, altitude()));
}
