/*
 * A tap that finds no defender ends apply() with false before anything is created. Otherwise a
 * circle and lightning appear, and the callback given to the lightning runs strike(), which puts
 * the effect on the target and finishes the spell.
 */
#include "battle/Possess.h"

#include "battle/BattleManager.h"
#include "battle/BattleSpellController.h"
#include "battle/Combatant.h"
#include "battle/Effects.h"
#include "battle/PossessEffect.h"
#include "city/SoundPlayer.h"
#include "data/SpecificInfo.h"

namespace {
constexpr Effect LIGHTNING{"lightning_", 0, 6, 5, 1, 0xFF7796FF, CanvasGameRoot::LAYER_AIR};
}

bool Possess::apply() {
    target_ = tappedDefender();
    if (!target_) return false;
    CanvasGameRoot& root = battle.root();
    targetCircle_ = battle.bsc->showTargetCircle(*target_->positionMiddleIsoPoint, 0xAA66AA);
    lightning_ = LIGHTNING.play(root, target_->getPointToTargetRandom(), [this] { strike(); });
    Effects::standUpright(*lightning_, "lightning_0", 15, 2);
    root.soundManager->play(SceneSound::POSSESS_LAUNCH, lightning_.get());
    return true;
}

void Possess::strike() {
    // The target may have died since the tap, and the spell finishes even so. A duration value of
    // 5 becomes 5000 milliseconds.
    if (!target_->died)
        target_->stateEffectManager().addStateEffect(
            std::make_shared<PossessEffect>(value(AbilitySpecificInfoType::DURATION_PER_LEVEL) * 1000));
    finish();
}

void Possess::destroy() {
    // The circle is made before the lightning, so it exists whenever the lightning does.
    if (!lightning_) return;
    lightning_->destroy();
    targetCircle_->destroy();
}
