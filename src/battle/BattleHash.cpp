/*
 * Folds the energy, the random seed, the city's remaining share and each combatant's place and
 * health into one number, in a fixed order. Before the start there are no fighters, and only the
 * first two count.
 */
#include "battle/BattleHash.h"

#include <bit>

#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "city/CanvasGameRoot.h"

namespace {

struct Hash {
    std::uint64_t value = 14695981039346656037u;
    // Takes the bits of the number, so even the smallest difference shows.
    void add(double number) { value = (value ^ std::bit_cast<std::uint64_t>(number)) * 1099511628211u; }
};

}  // namespace

std::uint64_t hashOf(const BattleManager& battle) {
    Hash hash;
    hash.add(battle.energy());
    hash.add(battle.root().pseudoRandomGenerator.seed);
    if (!battle.bec) return hash.value;
    hash.add(battle.bec->cityHealthRatio);
    for (const Roster& roster : battle.bec->combatants) {
        // The size marks where one side ends and the next begins.
        hash.add(static_cast<double>(roster.size()));
        for (const auto& each : roster) {
            const Point3& at = *each->positionMiddleIsoPoint;
            for (const double number : {at.x, at.y, at.z, each->healthPoint}) hash.add(number);
        }
    }
    return hash.value;
}
