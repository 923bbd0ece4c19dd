/*
 * A single looped punch: createActions() hooks hit() to step 4 of the swing, and there the whole
 * of attackPoints lands at once.
 */
#include "battle/GruntAI.h"

#include "battle/Effects.h"
#include "city/SoundPlayer.h"

namespace {

// Where the fist lands, by direction: beside the unit's sprite, and before or behind the body.
constexpr Point3 fistPositions[] = {{-174, -284, 5},  {-243, -259, 5}, {-233, -219, -5},
                                    {-109, -219, -5}, {-98, -259, 5},  {-168, -284, 5}};

}  // namespace

void GruntAI::createActions() {
    addAttack({.pictures = {9, 10, 11, 12, 13, 14, 15, 16}, .durations = {3, 15, 3, 3, 3, 25, 4, 4}},
              {{4, [this] { hit(); }}});
}

void GruntAI::hit() {
    // The target was chosen before the swing began and may be gone by now.
    if (!hasTargetToHit()) return;
    const Point3& fist = fistPositions[animation->direction()];
    const std::shared_ptr<Combatant> victim = target();
    // Subtracting turns the offset round: for direction 0 the contact point lies at +174, +284
    // from the sprite's projected point.
    victim->applyHitWithContactPoint(combatant->attackPoints.value(), *sprite()->position->projected - fist);
    const auto flash = Effects::PUNCH.play(*sprite(), fist);
    scene().soundManager->play(SceneSound::PUNCH, flash.get());
    scene().soundManager->play(SceneSound::HIT_NORMAL, flash.get());
}
