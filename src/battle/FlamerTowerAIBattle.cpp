#include "battle/FlamerTowerAIBattle.h"

#include <cmath>

#include "base/Numbers.h"
#include "base/SimulationMath.h"
#include "city/CanvasGameRoot.h"
#include "city/Emissions.h"
#include "city/SoundPlayer.h"
#include "data/SpecificInfo.h"
#include "moraki/FpsSync.h"

namespace {

constexpr std::int32_t second = 1000;

// Where the flames come out, from the tower's lowest corner, and where they fly, by the turret's direction.
struct Nozzle {
    Point place;
    double angle;
};
constexpr Nozzle nozzles[] = {
    {{2.5, 3.2}, 0.96},   {{1.8, 3.5}, 1.45},   {{1, 3.4}, 1.82},     {{0.3, 3.1}, 2.22},
    {{-0.2, 2.6}, 2.49},  {{-0.5, 2}, 2.95},    {{-0.6, 1.2}, -3.05}, {{-0.2, 0.4}, -2.52},
    {{0.4, -0.3}, -2.07}, {{1.4, -0.5}, -1.53}, {{2.2, -0.4}, -1.23}, {{2.7, -0.1}, -0.9},
    {{3.1, 0.4}, -0.46},  {{3.3, 1}, 0.07},     {{3.3, 1.7}, 0.17},   {{3.2, 2.5}, 0.58},
};

}  // namespace

// --- Hidden

// Before the combatant is set up: so it is no target from the start, and still a part of the city.
void FlamerTowerAIBattle::bind() {
    TurretAIBattle::bind();
    if (!initialized) ownerCombatant->invisible = ownerCombatant->invulnerable = true;
}

void FlamerTowerAIBattle::config() {
    if (initialized) return;
    TurretAIBattle::config();
    ownerCombatant->hide();
    damage_ = minDamage();
}

void FlamerTowerAIBattle::appear() {
    if (state_ != State::HIDDEN) return;
    state_ = State::NORMAL;
    ownerCombatant->show();
    buildingViewManager->popBuilding();
}

// --- At work

void FlamerTowerAIBattle::clockJumped(std::int32_t realTime, std::int32_t) {
    nextCheck_ = wrappingSum(nextCheck_, realTime);
}

void FlamerTowerAIBattle::update() {
    const std::int32_t now = scene().sync().lastRealTime;
    if (now < nextCheck_) return;
    const double step = value(BuildingSpecificInfoType::DAMAGE_INCREASE_PER_LEVEL);
    switch (state_) {
        case State::HIDDEN:
            if (getTargetWithStandartMethod()) return appear();
            break;
        case State::NORMAL:
            decide();
            if (damage_ > minDamage()) damage_ -= step;
            break;
        case State::ON_ATTACK:
            if (!target || target != getTargetWithStandartMethod() || !looksAt(*target)) return stopAttack();
            burn();
            if (damage_ < maxDamage()) damage_ += step;
            flame_->emission = flames();
            break;
    }
    nextCheck_ = now + second;
}

void FlamerTowerAIBattle::strike() {
    state_ = State::ON_ATTACK;
    const Point nozzle = nozzles[turret->direction()].place;
    flame_ = scene().emitter->emit(flames(), Point3(*sprite()->position->point + nozzle));
    flameSound_ = scene().soundManager->play(SceneSound::FLAME, buildingViewManager->exampleSprite.get());
}

void FlamerTowerAIBattle::targetLost() {
    nextCheck_ = scene().sync().lastRealTime;
}

void FlamerTowerAIBattle::stopAttack() {
    target = nullptr;
    if (state_ != State::ON_ATTACK) return;
    state_ = State::NORMAL;
    nextCheck_ = scene().sync().lastRealTime;
    flame_->stopEmittion();
    flameSound_->stopSound();
}

// Stunned, or gone.
void FlamerTowerAIBattle::stop() {
    stopAttack();
    TurretAIBattle::stop();
}

// All that stand in the turret's direction, up to half a step to either side.
void FlamerTowerAIBattle::burn() const {
    constexpr double step = simulation::pi / 8;
    const double centre = (turret->direction() + 2.5) * step;
    Roster victims = ownerCombatant->targetCombatants();
    std::erase_if(victims, [&](const std::shared_ptr<Combatant>& each) {
        const Point way = *each->positionMiddleIsoPoint - middle();
        const double aside = std::remainder(simulation::atan2(way.y, way.x) - centre, 2 * simulation::pi);
        return std::abs(aside) >= step || each->distanceFrom(middle()) > ownerCombatant->range;
    });
    hitAll(victims, damage_ * ownerCombatant->attackPoints.modifier->value);
}

Emission FlamerTowerAIBattle::flames() const {
    const double least = minDamage(), most = maxDamage();
    return Emissions::flameJet(nozzles[turret->direction()].angle,
                               most > least ? (damage_ - least) / (most - least) : 0);
}

double FlamerTowerAIBattle::minDamage() const {
    return ownerCombatant->attackPoints.base;
}

double FlamerTowerAIBattle::maxDamage() const {
    return value(BuildingSpecificInfoType::MAX_DAMAGE_PER_LEVEL);
}
