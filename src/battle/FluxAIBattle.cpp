/*
 * An attack runs in three beats. At the pace of secondsOfAttack(), update() has decide() choose
 * targets and play the charging effect, whose callback, charged(), sorts those still alive by
 * angle into waitingBolts_. From then on update() takes one victim at a time from the back of that
 * queue, 100 ms of real time apart, and strike() draws the bolt and deals the damage in its
 * callback.
 */
#include "battle/FluxAIBattle.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Numbers.h"
#include "base/SimulationMath.h"
#include "battle/Effects.h"
#include "city/SoundPlayer.h"
#include "city/ViewManager.h"
#include "data/SpecificInfo.h"
#include "moraki/FpsSync.h"

namespace {

constexpr Effect CHARGE{"powerup", 0, 4, 5, 3, 0x88CCFFAA, CanvasGameRoot::LAYER_AIR};
constexpr Effect BOLT{"lightning_", 0, 6, 5, 1, 0xFFFFFFFF, CanvasGameRoot::LAYER_AIR};
constexpr double towerHeight = 115;  // of the canvas's units, above the sprite's point

Point middleOnCanvas(const Combatant& combatant) {
    return *combatant.sprite()->position->projected - combatant.view().centerProjectedPointOffset;
}

}  // namespace

// Both deadlines are moments of the real-time clock, so they move by its jump and the waits keep
// their length; the jump of the game time does not matter here.
void FluxAIBattle::clockJumped(std::int32_t realTime, std::int32_t) {
    nextDecision_ = wrappingSum(nextDecision_, realTime);
    nextBolt_ = wrappingSum(nextBolt_, realTime);
}

void FluxAIBattle::update() {
    const std::int32_t now = scene().sync().lastRealTime;
    if (nextDecision_ < now) {
        nextDecision_ = toInt32(now + ownerCombatant->secondsOfAttack() * 1000);
        decide();
    }
    if (waitingBolts_.empty() || nextBolt_ >= now) return;
    // It counts from the moment that was due, not from now, so a late frame does not stretch the
    // row: 5000, 5100, 5200. Even so, one update sends off one bolt at most.
    nextBolt_ += 100;  // also if nobody is left to be struck
    const std::shared_ptr<Combatant> victim = waitingBolts_.back();
    waitingBolts_.pop_back();
    if (!victim->died) strike(victim);
}

void FluxAIBattle::decide() {
    targets_ =
        getTargetsWithStandardMethod(toInt32(value(BuildingSpecificInfoType::MAX_TARGET_COUNT_PER_LEVEL)));
    if (!targets_.empty()) CHARGE.play(*sprite(), {-3, 123, 16}, [tower = hold(this)] { tower->charged(); });
}

void FluxAIBattle::charged() {
    // The callback keeps the tower's object alive, but the tower itself may have fallen while it
    // charged.
    if (isDestroyed()) return;
    // In which direction each is seen from the top of the tower.
    std::vector<std::pair<double, std::shared_ptr<Combatant>>> around;
    for (const auto& each : targets_) {
        if (each->died) continue;
        const Point way = wayOnCanvas(*each);
        around.emplace_back(simulation::atan2(-way.y, -way.x), each);
    }
    std::stable_sort(around.begin(), around.end(), [](auto& a, auto& b) { return a.first < b.first; });
    waitingBolts_.clear();
    for (auto& [angle, each] : around) waitingBolts_.push_back(std::move(each));
    nextBolt_ = scene().sync().lastRealTime;
    if (!targets_.empty())
        scene().soundManager->play(SceneSound::LONG_LIGHTNING, buildingViewManager->exampleSprite.get());
}

// The blow falls when the lightning goes out, wherever its victim has gone by then.
void FluxAIBattle::strike(const std::shared_ptr<Combatant>& victim) {
    const auto bolt = BOLT.play(*sprite(), {0, towerHeight, 16}, [tower = hold(ownerCombatant), victim] {
        if (!victim->isBeingDestroyed())
            victim->applyHitWithContactPoint(tower->attackPoints.value(), middleOnCanvas(*victim));
    });
    const double length = CanvasSprites::sizeOf(scene(), "lightning_0").width;
    // Without a width the division below has no meaning. The bolt then stays unstretched, but its
    // blow still falls, as the callback is already set.
    if (length == 0) return;
    // From the top of the tower to the victim.
    const Point way = wayOnCanvas(*victim);
    const double distance = std::sqrt(way.x * way.x + way.y * way.y);
    Matrix stretched;
    stretched.scale(distance / length, 1);
    // The shift by half the distance makes the bolt begin at the tower instead of lying centred on
    // it, and it must come before the rotation. A picture 200 wide and a victim 300 away give a
    // scale of 1.5 and a shift of 150, so it spans 0 to 300.
    stretched.translate(distance / 2, 0);
    stretched.rotate(std::atan2(way.y, way.x));
    bolt->matrix->setMatrix(stretched);
}

Point FluxAIBattle::wayOnCanvas(const Combatant& to) const {
    return middleOnCanvas(to) - (*sprite()->position->projected - Point{0, towerHeight});
}
