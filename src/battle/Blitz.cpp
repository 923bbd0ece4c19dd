/*
 * Lets lightning strike a random enemy near the hero, again and again. config() reads the values
 * and starts the first charge; update() waits until it is due, then calls gather() and charges
 * anew. gather() picks the victim and shows a cloud, and when the cloud has played, strike()
 * brings the bolt and the damage. With nobody in range the turn is lost, and a full period passes
 * before the next try.
 */
#include "battle/Blitz.h"

#include "base/Numbers.h"
#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "battle/Effects.h"
#include "city/MorakiNotifier.h"
#include "city/SoundPlayer.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "moraki/FpsSync.h"
#include "moraki/Projection.h"
#include "state/BattleEvents.h"
#include "state/CityInfo.h"

namespace {

constexpr Effect CLOUD{"blitz_cloud_", 1, 8, 5, 2, 0xFFFFFFFF, CanvasGameRoot::LAYER_AIR};
constexpr Effect CLOUD_GOES{"blitz_cloud_", 8, 1, 5, 2, 0xFFFFFFFF, CanvasGameRoot::LAYER_AIR};
constexpr Effect BOLT{"lightning_", 0, 6, 5, 1, 0xFFFFFFFF, CanvasGameRoot::LAYER_AIR};
constexpr double cloudHeight = 5;

}  // namespace

void Blitz::bind() {
    SpritePart::bind();
    ownerCombatant_ = hold(owner()->get<Combatant>());
}

void Blitz::config() {
    const SpellTypeDIO& spell = *scene().domainInfo->getSpell(SpellTypeInfo::BLITZ);
    const auto trained = scene().cityInfo->home.getSpellInfoByTypeId(spell.id);
    constexpr auto damage = AbilitySpecificInfoType::DAMAGE_PER_LEVEL;
    // Damage grows with the trained level, and level 0 counts if there is no training entry. Range
    // and period come from the first entry at any level. The period is given in seconds: 4 becomes
    // 4000.
    damage_ = spell.specificInfo[damage][trained ? trained->statLevels[static_cast<int>(damage)] : 0];
    range_ = spell.specificInfo[AbilitySpecificInfoType::RANGE][0];
    period_ = spell.specificInfo[AbilitySpecificInfoType::ATTACK_SPEED][0] * 1000;
    Behavior::config();
    // Comes last, because it needs period_.
    charge();
}

void Blitz::charge() {
    // Counted from now and not from the previous due time, so a late frame delays later strikes
    // instead of bunching them.
    nextUpdate_ = toInt32(scene().sync().lastRealTime + period_);
    scene().notifier->notify(BattleUIButtonEvent::START_CHARGE, {SpellTypeInfo::BLITZ});
}

void Blitz::clockJumped(std::int32_t realTime, std::int32_t) {
    // Moves the due time along with the clock, so the rest of the charge stays the same: due at
    // 9000, a jump of 5000 makes it 14000. The jump in game time does not matter here.
    nextUpdate_ = wrappingSum(nextUpdate_, realTime);
}

void Blitz::update() {
    if (nextUpdate_ >= scene().sync().lastRealTime) return;
    gather();
    charge();
}

void Blitz::gather() {
    const Roster near = BattleManager::of(scene())->bfc->getAllCombatantEntitiesInRange(
        *ownerCombatant_->positionMiddleIsoPoint, range_, ownerCombatant_->targetSide());
    if (near.empty()) return;
    // Cutting off the fraction gives the index: with 5 near and a draw of 0.5, 2.5 becomes 2. The
    // draw is skipped when nobody is near, so the scene's sequence of random numbers depends on
    // it.
    const auto chosen = static_cast<std::size_t>(static_cast<double>(near.size()) *
                                                 scene().pseudoRandomGenerator.nextDouble());
    const std::shared_ptr<Combatant>& victim = near[chosen];
    const Point3 at = victim->getPointToTargetRandom();
    // The lambda copies the shared pointer, so the victim stays readable after the roster `near`
    // is gone. If it is being destroyed by the time the cloud is ready, neither bolt nor damage
    // follows.
    CLOUD.playFor(*sprite(), {at.x, at.y, at.z + cloudHeight}, [this, victim, at] {
        if (!victim->isBeingDestroyed()) strike(*victim, at);
    });
    scene().notifier->notify(BattleUIButtonEvent::ACTIVATE, {SpellTypeInfo::BLITZ});
}

// The victim is hit wherever it stands by now.
void Blitz::strike(Combatant& victim, const Point3& at) const {
    CLOUD_GOES.playFor(*sprite(), {at.x, at.y, at.z + cloudHeight});
    const auto bolt = BOLT.playFor(*sprite(), at);
    const double length = CanvasSprites::sizeOf(scene(), "lightning_0").width;
    // Stretches the picture, whose width is its length, to reach from the cloud to the ground
    // point. A width of 0 would divide by zero, so the scale is then 1.
    const double scale = length == 0 ? 1 : cloudHeight * IsoProjection::PITCH_Z / length;
    Effects::standUpright(*bolt, "lightning_0", scale, scale);
    scene().soundManager->play(SceneSound::LIGHTNING, bolt.get());
    // Captures the scene and the point but not `this`, so the puff does not depend on this
    // component still being there. The damage below does not wait for it.
    scene().laterInThisCity(333, [&root = scene(), at] {
        const auto puff = Effects::PUFF_IN_THE_AIR.play(root, at);
        root.soundManager->play(SceneSound::HIT_NORMAL, puff.get());
    });
    victim.applyHitWithContactPoint(damage_, *bolt->position->projected);
}
