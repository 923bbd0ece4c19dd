/*
 * Lets the unit throw a bolt that leaps between enemies. fire() gathers the damages and starts the
 * first flight; at each arrival the callback in fly() hits the victim, asks nextOf() for another
 * and flies on, or destroys the sprite. The shared Bolt carries the list of those hit from leg to
 * leg, which gives both the next damage and whom to leave out.
 */
#include "battle/ValkyrieAI.h"

#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/SoundPlayer.h"
#include "city/UnitData.h"
#include "city/ViewManager.h"
#include "data/SpecificInfo.h"
#include "data/UnitTypeDIO.h"

namespace {

// A bolt on its way from enemy to enemy. It hits nobody twice, and outlives whoever threw it.
struct Bolt {
    // A plain reference, unlike the shared pointers below, which keep the thrower and her sprite
    // alive for the flight.
    CanvasGameRoot& root;
    std::shared_ptr<GameSprite> sprite;
    std::shared_ptr<Combatant> valkyrie;
    std::shared_ptr<GameSprite> body;  // hers, for the sounds
    std::vector<double> damages;       // of each hit; there are no more
    double bounceRange;                // tiles
    Roster hits = {};
};

void hit(Bolt& bolt, Combatant& victim) {
    const Point3 at = *bolt.sprite->position->point;
    // The number of hits so far is the index, so this must be read before the victim is added.
    // Damages {100, 60, 30} with a modifier of 1.2 give 120, 72 and 36. The modifier is read at
    // the moment of the hit, not of the throw.
    const double damage = bolt.damages[bolt.hits.size()] * bolt.valkyrie->attackPoints.modifier->value;
    bolt.hits.push_back(hold(&victim));
    Effects::PUFF_IN_THE_AIR.play(bolt.root, at);
    victim.applyHitWithContactPoint(damage, bolt.root.projectionCalculator->transform(at));
}

std::shared_ptr<Combatant> nextOf(const Bolt& bolt) {
    // As many hits as damages means the bolt is used up. Call this only after a hit, since the
    // last victim is needed below.
    if (bolt.hits.size() == bolt.damages.size()) return nullptr;
    const Combatant& last = *bolt.hits.back();
    // The distance is measured from the last victim, not from the thrower, so a chain can reach
    // beyond her own range.
    const CombatantDistance next = BattleManager::of(bolt.root)->bfc->getNearestCombatantByCoordinate(
        *last.positionMiddleIsoPoint, bolt.valkyrie->targetSide(), bolt.hits);
    return next.distance < bolt.bounceRange ? next.combatant : nullptr;
}

void fly(const std::shared_ptr<Bolt>& bolt, const Point3& start, const std::shared_ptr<Combatant>& victim) {
    bolt->sprite->matrix->setMatrix({});
    ParticleManager::of(bolt->root)
        .pushLinearParticle(bolt->sprite, start, victim->getPointToTargetRandom(),
                            {.speed = 0.3, .rotate = true}, [bolt, victim] {
                                std::shared_ptr<Combatant> next;
                                // A victim that died during the flight takes no hit and passes
                                // nothing on: the bolt ends there, though the sound still plays.
                                if (!victim->died) {
                                    hit(*bolt, *victim);
                                    next = nextOf(*bolt);
                                }
                                bolt->root.soundManager->play(SceneSound::HIT_NORMAL, bolt->body.get());
                                if (!next) return bolt->sprite->destroy();
                                fly(bolt, *bolt->sprite->position->point, next);
                            });
}

}  // namespace

void ValkyrieAI::createActions() {
    // The blow falls on entering frame 12, which shows picture 11. The frames before it last 5 +
    // 10 * 3 + 4 = 39 logical frames at unchanged attack speed.
    addAttack({.pictures = {9, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16},
               .durations = {5, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 4, 3, 3, 3, 3, 3, 6}},
              {{12, [this] { fire(); }}});
}

void ValkyrieAI::fire() {
    // The target may have died since the last decision; the throw is then left out and update()
    // deals with the rest.
    if (!target() || target()->died) return;
    const UnitData& data = *owner()->get<UnitData>();
    const auto& type = static_cast<const TroopTypeDIO&>(data.dio);
    // The base value without its modifier, since hit() multiplies by that later.
    std::vector<double> damages{combatant->attackPoints.base};
    for (const PerLevel& extra : type.extraTargetDamagesPerLevel)
        damages.push_back(
            extra[data.statLevels[static_cast<int>(AbilitySpecificInfoType::DAMAGE_PER_LEVEL)]]);
    constexpr std::size_t bounceLimit = 3;
    // One base damage and four extra ones make five, cut to three hits. With one extra, two
    // remain.
    damages.resize(std::min(damages.size(), bounceLimit));

    const Point3 start = middle();
    const auto sprite = Effects::makeProjectile(scene(), "valkyrie_bullet", start, CanvasGameRoot::LAYER_AIR);
    scene().soundManager->play(SceneSound::SHORT_LIGHTNING, sprite.get());
    fly(std::make_shared<Bolt>(Bolt{scene(), sprite, hold(combatant), combatant->view().exampleSprite,
                                    std::move(damages),
                                    type.specificInfo[AbilitySpecificInfoType::EXTRA_TARGET_RADIUS][0]}),
        start, target());
}
