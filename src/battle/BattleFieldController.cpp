/*
 * Answers who is near whom, and lets waiting traps hear of attackers. Questions about an area go
 * through the cells of the field and the sprites listed there; questions about the nearest one go
 * through a roster, with no limit by cells. The searches for enemies are static and need only the
 * owner, while the others and the traps rely on bind() having set the field and the battle. Traps
 * enter themselves in the cells around them, and update() hands each attacker to the traps of the
 * cell he stands on.
 */
#include "battle/BattleFieldController.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "city/CanvasGameRoot.h"
#include "city/FieldManager.h"

namespace {

// Compares pointers, so it looks for this very combatant and not for an equal one. It walks the
// whole roster, which is why the callers below ask it after the cheaper tests.
bool holds(const Roster& roster, const std::shared_ptr<Combatant>& combatant) {
    return std::find(roster.begin(), roster.end(), combatant) != roster.end();
}

}  // namespace

void BattleFieldController::bind() {
    ScenePart::bind();
    fieldManager_ = hold(scene().fieldManager());
    battle_ = BattleManager::of(scene());

    // Room for a crowd on every cell, so that no step of anybody takes memory.
    constexpr std::size_t crowd = 8;
    // This sets memory aside but leaves the lists empty. Only the guests' lists get it.
    for (int id = 0; id < PathGrid::cellCount; ++id)
        fieldManager_->field(PathGrid::cell(id).x, PathGrid::cell(id).y)->content[SIDE_GUEST].reserve(crowd);
}

// Column by column.
template <class Visit>
void BattleFieldController::forSquare(Point middle, double range, Visit visit) const {
    // The range is rounded up to whole tiles and both borders belong to the square: a middle of
    // 10.5 and a range of 2.3 give a reach of 3 and the cells 7 to 13. So the square holds more
    // than the circle, and who needs the exact distance must measure it in the visit. Cells off
    // the map are left out.
    const double reach = std::ceil(range);
    const int lowX = toInt32(std::floor(middle.x - reach)), highX = toInt32(middle.x + reach);
    const int lowY = toInt32(std::floor(middle.y - reach)), highY = toInt32(middle.y + reach);
    for (int x = lowX; x <= highX; ++x)
        for (int y = lowY; y <= highY; ++y)
            if (Field* field = fieldManager_->field(x, y)) visit(*field);
}

// --- Around a point

Roster BattleFieldController::getAllCombatantEntitiesInRange(Point point, double range, Side side) const {
    Roster found;
    forSquare(point, range, [&](const Field& field) {
        for (const GameSprite* sprite : field.content[static_cast<std::size_t>(side)]) {
            // Whoever is listed on a cell must have a Combatant, for it is used without a check.
            // One who is listed on several cells is found again on each of them, so those already
            // found are skipped.
            const auto combatant = hold(sprite->get<Combatant>());
            // A hero who falls from the sky has died, and is still there.
            if (!combatant->died && !holds(found, combatant) && combatant->distanceFrom(point) < range)
                found.push_back(combatant);
        }
    });
    return found;
}

CombatantDistance BattleFieldController::getNearestCombatantByCoordinate(Point point, Side side,
                                                                         const Roster& exceptions) const {
    CombatantDistance nearest;
    for (const auto& each : battle_->bec->combatants[static_cast<std::size_t>(side)]) {
        const double distance = each->distanceFrom(point);
        // The distance is compared first, so the exceptions are searched only for somebody who
        // would win. If nobody is left, the answer keeps no combatant and the largest distance.
        if (distance < nearest.distance && !holds(exceptions, each)) nearest = {each, distance};
    }
    return nearest;
}

// --- Enemies

std::shared_ptr<Combatant> BattleFieldController::getNearestOppositeCombatant(const Combatant& owner,
                                                                              double rangeLimit) {
    // Points at the entry in the roster, so that only the final winner is copied. The roster must
    // not change during the search.
    const std::shared_ptr<Combatant>* nearest = nullptr;
    for (const auto& each : owner.targetCombatants()) {
        if (each->isFlying && !owner.attacksFlying) continue;
        const double distance = each->distanceFrom(*owner.positionMiddleIsoPoint);
        if (distance >= rangeLimit) continue;
        // The limit shrinks with each find: with a limit of 5 and distances of 4, 4 and 3, the
        // first and the third are taken, and the second is not closer than 4.
        rangeLimit = distance;
        nearest = &each;
    }
    return nearest ? *nearest : nullptr;
}

// Whoever is as far as the first one comes right after it, whoever is as far as a later one comes before it.
std::vector<CombatantDistance> BattleFieldController::getAllOppositeCombatants(const Combatant& owner) {
    std::vector<CombatantDistance> sorted;
    for (const auto& each : owner.targetCombatants()) {
        const double distance = each->distanceFrom(*owner.positionMiddleIsoPoint);
        // Sorts while inserting. Distances of 5, 8, 8 and 5 in the order A, B, C, D end as A, D,
        // C, B: C stops before B, and D goes just behind A. Flyers are included even if the owner
        // can't hit them.
        auto place = sorted.begin();
        if (place != sorted.end() && place->distance <= distance) do
                ++place;
            while (place != sorted.end() && distance > place->distance);
        sorted.insert(place, {each, distance});
    }
    return sorted;
}

std::shared_ptr<Combatant> BattleFieldController::getNearestOppositeCombatantByPriority(
    const Combatant& owner, const Reach& reach, const Roster& exceptions) {
    const std::shared_ptr<Combatant>* best = nullptr;
    double nearest = reach.range;
    for (const auto& each : owner.targetCombatants()) {
        if (reach.heedsFlight && each->isFlying && !owner.attacksFlying) continue;
        const double distance = each->distanceFrom(*owner.positionMiddleIsoPoint);
        // A higher priority is measured against the full range, an equal one against the nearest
        // so far. With a range of 10, priority 1 at 3 gives way to priority 2 at 9; another of
        // priority 2 at 9 then replaces that one, since equal distance passes.
        const bool isHigher = !best || each->priority > (*best)->priority;
        if (!isHigher && each->priority < (*best)->priority) continue;
        if (distance < reach.minRange || distance > (isHigher ? reach.range : nearest)) continue;
        if (holds(exceptions, each)) continue;
        // Set only after all tests, so somebody important who is out of reach or excepted doesn't
        // keep out the lesser ones.
        best = &each;
        nearest = distance;
    }
    return best ? *best : nullptr;
}

// --- Traps

void BattleFieldController::registerListenerBuilding(ListenerBuilding& listener) {
    // The cells keep a bare pointer, so the listener has to be deregistered before it goes away.
    const auto [position, range] = listener.getTowerData();
    forSquare(position, range, [&](Field& field) { field.concerned.push_back(&listener); });
}

void BattleFieldController::deregisterListenerBuilding(ListenerBuilding& listener) {
    // The cells are worked out anew, so position and range must be the same as at registration, or
    // some cells would keep the pointer.
    const auto [position, range] = listener.getTowerData();
    forSquare(position, range, [&](Field& field) { std::erase(field.concerned, &listener); });
}

void BattleFieldController::update() {
    const auto& units = battle_->bec->attackingUnits;
    // Both loops go by index and read the size each time, because checkTarget() may change the
    // lists under way. The copied pointer keeps the unit alive through its turn.
    for (std::size_t i = 0; i < units.size(); ++i) {
        const std::shared_ptr<GameSprite> unit = units[i];
        const Field* field = fieldManager_->field(*unit->position->point);
        if (!field) continue;
        // A trap that fires leaves the list, and the one behind it waits for the next pass.
        for (std::size_t k = 0; k < field->concerned.size(); ++k) field->concerned[k]->checkTarget(*unit);
    }
}
