/*
 * Registers a sword attack of eight pictures and deals its damage from a callback on the way, with
 * a contact point and two sounds.
 */
#include "battle/BladeAI.h"

#include "city/CanvasGameRoot.h"
#include "city/SoundPlayer.h"
#include "city/ViewManager.h"

void BladeAI::createActions() {
    addAttack({.pictures = {9, 10, 11, 12, 13, 14, 15, 16}, .durations = {5, 5, 5, 5, 5, 5, 5, 25}},
              {{5, [this] { hit(); }}});
}

void BladeAI::hit() {
    // Asked when the blow lands, since the target may have gone since the swing began.
    if (!hasTargetToHit()) return;
    // Where the blade ends on the canvas, counted from the fighter's middle: 120 to the left for
    // directions above 2, otherwise 60 to the right.
    const Point tip = animation->direction() > 2 ? Point{-120, -50} : Point{60, -50};
    const std::shared_ptr<Combatant> victim = target();
    victim->applyHitWithContactPoint(combatant->attackPoints.value(),
                                     scene().projectionCalculator->transform(middle()) + tip);
    GameSprite* body = combatant->view().exampleSprite.get();
    scene().soundManager->play(SceneSound::SWORD_SWING, body);
    scene().soundManager->play(SceneSound::HIT_NORMAL, body, 1);
}
