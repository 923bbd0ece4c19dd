/*
 * Drops a fireball on the tapped point by way of the base class, and on landing shows the blast
 * and hurts the host side around it.
 */
#include "battle/Pyroblast.h"

#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "battle/Effects.h"
#include "city/Earthquake.h"
#include "city/SoundPlayer.h"
#include "data/SpecificInfo.h"

namespace {
constexpr Effect MUSHROOM{"pyro_mushroom_", 1, 9, 4, 5, 0xFFFFFFFF, CanvasGameRoot::LAYER_MAIN,
                          {0.5, 4. / 3}};
}

bool Pyroblast::apply() {
    fall({"pyro_fireball_", 1, 4, 4, {-0.5, 3}, false}, at, 0xEE7600);
    return true;
}

void Pyroblast::land() {
    CanvasGameRoot& root = battle.root();
    // Ring and damage share this radius, so the picture matches what is hit: a value of 3 gives
    // 3.2.
    const double radius = value(AbilitySpecificInfoType::RADIUS) + 0.2;
    const auto mushroom = MUSHROOM.play(root, Point3(at));
    Effects::showBlastRing(root, at, radius);

    const double damage = value(AbilitySpecificInfoType::DAMAGE_PER_LEVEL);
    const Roster victims = battle.bfc->getAllCombatantEntitiesInRange(at, radius, SIDE_HOST);
    // Each victim takes the full damage, however far from the middle it stands.
    for (std::size_t i = victims.size(); i-- > 0;) victims[i]->applyHit(damage);

    root.earthquake->startEarthquakeSecond(0.6);
    root.soundManager->play(SceneSound::PYROBLAST_HIT, mushroom.get());
}
