#include "battle/DocAI.h"

#include <cmath>
#include <limits>

#include "base/SimulationMath.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "battle/UnitCombatant.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/SoundPlayer.h"
#include "city/ViewManager.h"

namespace {

// Where the beam begins, by direction: beside the unit's sprite, and before or behind the body.
constexpr Point3 gunPositions[] = {{-216, -178, 5}, {-260, -140, 5}, {-220, -97, -5},
                                   {-121, -97, -5}, {-80, -140, 5},  {-123, -178, 5}};
constexpr const char* beam = "heal_spray0";
constexpr double beamStart = 17;  // in its picture

double squareBetween(const Combatant& one, const Combatant& other) {
    const Point way = *one.positionMiddleIsoPoint - *other.positionMiddleIsoPoint;
    return way.x * way.x + way.y * way.y;
}

}  // namespace

void DocAI::createActions() {
    addAttack({.name = "HealStart", .pictures = {8, 9, 10, 11}, .durations = {5}, .loop = false},
              {{3, [this] { raiseBeam(); }}});
    addAttack({.name = "HealContinue", .pictures = {10, 11}, .durations = {12}}, {});
    addAttack({.name = "HealEnd", .pictures = {10, 11, 12, 13, 14, 15}, .durations = {5}, .loop = false},
              {{5, [this] { animation->setAction("Stand"); }}});
}

// --- The patient

std::shared_ptr<Combatant> DocAI::chooseTargetToAttack() {
    const Roster& own =
        BattleManager::of(scene())->bec->combatants[static_cast<std::size_t>(combatant->currentSide)];
    std::shared_ptr<Combatant> chosen;
    DocAI* released = nullptr;
    double best = std::numeric_limits<double>::max();
    for (const auto& each : own) {
        const bool isHurt = each->healthPoint < each->maxHealthPoint;
        if (!isHurt || each.get() == combatant || !dynamic_cast<UnitCombatant*>(each.get())) continue;
        const double distance = squareBetween(*combatant, *each);
        if (distance >= best) continue;
        DocAI* farther = nullptr;
        bool isTended = false;
        for (const auto& colleague : own) {
            auto* other = dynamic_cast<DocAI*>(colleague->sprite()->get<BaseUnitAI>());
            if (!other || other == this || other->target() != each) continue;
            if (squareBetween(*colleague, *each) > distance)
                farther = other;
            else
                isTended = true;
        }
        if (isTended) continue;
        best = distance;
        chosen = each;
        released = farther;
    }
    if (released) released->stopAttack();
    return chosen;
}

bool DocAI::isDoneWith(const Combatant& patient) const {
    return patient.died || patient.currentSide != combatant->currentSide;
}

bool DocAI::moveToTarget() {
    if (StandardAttackAI::moveToTarget()) {
        removeBeam();
        return true;
    }
    if (healBeam_) aimBeam();
    return false;
}

void DocAI::findWayTo(const Combatant& patient) {
    movement->moveToPoint(patient.getPointToTargetMiddle(),
                          {.range = combatant->range, .clearExisting = false});
}

// --- Healing

void DocAI::startAttack() {
    animation->faceTo(target()->getPointToTargetMiddle());
    animation->setAction("HealStart");
    status = ATTACKING;
}

void DocAI::keepAttacking() {
    target()->heal(combatant->attackPoints.value());
    if (target()->healthPoint >= target()->maxHealthPoint) stopAttack();
}

void DocAI::stopAttack() {
    removeBeam();
    const bool isHealing = animation->actionName() == "HealContinue";
    StandardAttackAI::stopAttack();
    if (isHealing) animation->setAction("HealEnd");
}

// After a stun it heals on. Whoever was still on the way looks around anew.
void DocAI::start() {
    healBeam_ ? BaseUnitAI::start() : StandardAttackAI::start();
}

void DocAI::destroy() {
    removeBeam();
    StandardAttackAI::destroy();
}

// --- The beam

void DocAI::raiseBeam() {
    if (!hasTargetToHit()) return;
    animation->setAction("HealContinue");
    removeBeam();
    healBeam_ = CanvasSprites::add(*sprite(), CanvasGameRoot::LAYER_MAIN,
                                   {.point = gunPositions[animation->direction()],
                                    .projection = CanvasSprites::PROJECTION_OFFSET,
                                    .assetId = beam,
                                    .offset = CanvasSprites::middleOf(scene(), beam)});
    CanvasSprites::playLoop(*healBeam_, "heal_spray", 0, 9);
    beamSound_ = scene().soundManager->play(SceneSound::HEALING_BEAM, healBeam_.get());
    aimBeam();
}

void DocAI::aimBeam() {
    animation->faceTo(target()->getPointToTargetMiddle());
    const Point3& gun = gunPositions[animation->direction()];
    *healBeam_->position->point = gun;
    healBeam_->position->refreshPosition();

    const Point from = *sprite()->position->projected - gun;
    const Point to = *target()->sprite()->position->projected - target()->view().centerProjectedPointOffset;
    const Point way = to - from;
    const Size size = CanvasSprites::sizeOf(scene(), beam);
    Matrix matrix;
    matrix.translate(size.width / 2 - beamStart, 0);
    matrix.scale(2 * std::sqrt(way.x * way.x + way.y * way.y) / (size.width - beamStart), 4);
    matrix.rotate(simulation::atan2(way.y, way.x));
    healBeam_->matrix->setMatrix(matrix);
}

void DocAI::removeBeam() {
    if (!healBeam_) return;
    std::exchange(healBeam_, nullptr)->destroy();
    std::exchange(beamSound_, nullptr)->stopSound();
}
