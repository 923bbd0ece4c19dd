/*
 * Launching turns a start, a target and a speed into a step per logical frame and stores the
 * flight in one of two lists, straight or arched. Each update() advances the straight flights,
 * then the arched ones, by the logical frames that have passed. A flight that passes its target is
 * set exactly on it, taken out of its list, and only then has its arrival callback run. Arched
 * flights differ in that their height follows from the distance left, and that they can move along
 * with another sprite.
 */
#include "battle/ParticleManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/SimulationMath.h"
#include "city/CanvasGameRoot.h"
#include "moraki/FpsSync.h"

namespace {

double lengthOf(Point way) {
    return std::sqrt(way.x * way.x + way.y * way.y);
}

}  // namespace

ParticleManager& ParticleManager::of(const CanvasGameRoot& root) {
    return *root.get<ParticleManager>();
}

// --- Launching

// What rises or falls on the spot takes a frame for each unit of height.
Point3 ParticleManager::stepOf(const Point3& start, const Point3& target, double speed) {
    const Point3 way{target.x - start.x, target.y - start.y, target.z - start.z};
    // Height does not count as distance: a way of (3, 4, 10) at speed 0.5 takes 5 / 0.5 = 10
    // frames, which gives a step of (0.3, 0.4, 1).
    const double distance = lengthOf(way);
    const double frames = distance == 0 ? std::abs(way.z) : distance / speed;
    // Start and target on the same point give a zero step instead of a division by zero, and
    // hasArrived() ends such a flight on its first move.
    return frames == 0 ? Point3() : Point3(way.x / frames, way.y / frames, way.z / frames);
}

void ParticleManager::pushLinearParticle(std::shared_ptr<GameSprite> particle, const Point3& start,
                                         const Point3& target, const Line& line, Arrival arrived) {
    const Point3 step = stepOf(start, target, line.speed);
    if (line.rotate) {
        // The angle is taken after projection, because the sprite turns on the canvas and not on
        // the ground.
        const Point3 seen = scene().projectionCalculator->transform(step);
        particle->matrix->rotate(simulation::atan2(seen.y, seen.x));
    }
    linearParticles_.push_back({std::move(particle), target, step, line.trail, std::move(arrived)});
}

void ParticleManager::pushProjectileParticle(std::shared_ptr<GameSprite> particle, const Point3& start,
                                             const Point3& target, const Arc& arc, Arrival arrived) {
    const double distance = lengthOf(target - start);
    // The height half way grows with the distance but does not drop below the mean of both ends:
    // 10 tiles at degree 0.4 give 4, unless start and target average more.
    const double middle =
        arc.maxHeightFixed ? arc.degree : std::max(distance * arc.degree, (start.z + target.z) / 2);
    ArcFlight flight{
        {std::move(particle), target, stepOf(start, target, arc.speed), arc.trail, std::move(arrived)},
        Quadratic::through(distance, start.z, middle, target.z),
        arc.rotate,
        {},
        arc.followSprite,
        {}};
    flight.initialMatrix = flight.particle->matrix->localMatrix();
    if (flight.followed) flight.followedFrom = *flight.followed->position->point;
    // A guided sprite must point the right way before its first move, so its direction is taken
    // from where one step will bring it. Without distance there is no such direction.
    if (flight.isGuided && distance > 0) {
        const Point next = start + flight.step;
        const auto& ground = *scene().projectionCalculator;
        flight.turn(ground.transform(Point3(next, flight.height(lengthOf(target - next)))) -
                    ground.transform(start));
    }
    projectileParticles_.push_back(std::move(flight));
}

// --- Flying

void ParticleManager::update() {
    moveAll(linearParticles_);
    moveAll(projectileParticles_);
}

// The newest first. Whoever arrives may launch others, or end the battle and with it all flights.
template <class Kind>
void ParticleManager::moveAll(std::vector<Kind>& flights) {
    const double frames = scene().sync().precise;
    // Going down by index keeps the remaining flights in place when one is erased. A flight that a
    // callback adds to this same list lands at i or above, and waits for the next update.
    for (std::size_t i = flights.size(); i-- > 0;) {
        // A callback may have emptied the list through reset(), so the index is checked anew each
        // time.
        if (i >= flights.size() || !move(flights[i], frames)) continue;
        // Moved out before the erase, because the callback may change the list while it runs. Of
        // an arc only the Flight part is kept, which holds all that the arrival needs.
        const Flight landed = std::move(flights[i]);
        flights.erase(flights.begin() + static_cast<std::ptrdiff_t>(i));
        landed.arrived();
    }
}

bool ParticleManager::move(Flight& flight, double frames) {
    Position& place = *flight.particle->position;
    Point3& here = *place.point;
    here.x += flight.step.x * frames;
    here.y += flight.step.y * frames;
    here.z += flight.step.z * frames;
    const bool arrives = flight.hasArrived(true);
    if (arrives) here = flight.target;
    place.refreshPosition();
    if (!arrives) leaveTrace(flight, frames, 0);
    return arrives;
}

// It flies as if the followed one stood still. How far that one has moved since is only added at the end.
bool ParticleManager::move(ArcFlight& flight, double frames) {
    Position& place = *flight.particle->position;
    Point3& here = *place.point;
    if (flight.followed && flight.followed->isBeingDestroyed()) flight.followed = nullptr;
    // The last shift comes off first, so that step, height and arrival are reckoned on the
    // undisturbed path: at x = 7 with a shift of 2, the flight goes on from 5.
    if (flight.followed) here = Point3(here - flight.shift, here.z);

    here.x += flight.step.x * frames;
    here.y += flight.step.y * frames;
    // Height is left out, so an arc right above or below its target arrives on its first move.
    const bool arrives = flight.hasArrived(false);
    here.z = flight.height(lengthOf(flight.target - here));
    if (arrives) here = flight.target;
    if (flight.followed) {
        flight.shift = *flight.followed->position->point - flight.followedFrom;
        here = Point3(here + flight.shift, here.z);
    }
    const Point before = *place.projected;
    place.refreshPosition();
    if (arrives) return true;

    double angle = 0;
    const Point seen = *place.projected - before;
    // Without a visible move there is no direction to take, and the sprite keeps the turn it had.
    if (flight.isGuided && seen != Point{}) angle = flight.turn(seen);
    leaveTrace(flight, frames, angle);
    return false;
}

double ParticleManager::ArcFlight::turn(Point way) {
    const double angle = simulation::atan2(way.y, way.x);
    // Each turn starts from the matrix stored at launch, so angles replace one another instead of
    // adding up.
    Matrix turned = initialMatrix;
    turned.rotate(simulation::cos(angle), simulation::sin(angle));
    particle->matrix->setMatrix(turned);
    return angle;
}

void ParticleManager::leaveTrace(Flight& flight, double frames, double angle) {
    flight.traceWait -= frames;
    if (flight.traceWait > 0 || flight.trail == Trail::NONE) return;
    // The wait starts afresh and carries nothing over. At 0.4 frames a move it runs 0.6, 0.2,
    // -0.2, and the third move leaves a trace; a single move of 3 frames also leaves just one.
    flight.traceWait = 1;
    scene().trails->newTrace(flight.trail, *flight.particle->position->point, angle);
}

// When it has passed its target: on x, else on y, else in height.
bool ParticleManager::Flight::hasArrived(bool hasHeight) const {
    const Point3& here = *particle->position->point;
    // Positive while the target lies ahead, negative once it is passed: a step of 0.3 with 0.2
    // left gives 0.06, and after the next step, with -0.1 left, -0.03. Zero means this axis cannot
    // decide, and the next one is asked.
    const double x = step.x * (target.x - here.x), y = step.y * (target.y - here.y);
    if (x != 0) return x < 0;
    if (y != 0) return y < 0;
    return !hasHeight || step.z * (target.z - here.z) <= 0;
}

void ParticleManager::reset() {
    // Both lists are emptied before the first sprite is destroyed, so whatever that sets off finds
    // no flight that is half gone. The callbacks go with the local lists, without being run.
    const auto linear = std::exchange(linearParticles_, {});
    const auto arched = std::exchange(projectileParticles_, {});
    for (const Flight& flight : linear) flight.particle->destroy();
    for (const Flight& flight : arched) flight.particle->destroy();
}
