/*
 * Burns the combatant it sits on: begin() lights flames and sound, update() deals damage_ about
 * once per period of game time, and finish() stops both and reports through burnedOut_. When the
 * two come to fight on one side, extinguish() asks the effect manager to remove the effect.
 */
#include "battle/GreekFire.h"

#include <algorithm>

#include "base/Numbers.h"
#include "battle/Combatant.h"
#include "city/CanvasGameRoot.h"
#include "city/Emissions.h"
#include "city/SoundPlayer.h"
#include "city/ViewManager.h"
#include "moraki/FpsSync.h"

namespace {
constexpr std::int32_t period = 1000;
}

void GreekFire::begin() {
    hitTime_ = scene().sync().currentGameTime + period;
    const double size = std::max(2 * combatant->halfBaseSize, 1.0);
    flames_ = scene().emitter->emit(Emissions::burning(size), combatant->getPointToTargetMiddle());
    flames_->follow(*combatant->sprite(), combatant->positionMiddleIsoPoint);
    sound_ = scene().soundManager->play(SceneSound::KETHERAN_BURNING, combatant->view().exampleSprite.get());
}

void GreekFire::update() {
    if (combatant->currentSide == litBy_->currentSide) return extinguish();
    const std::int32_t now = scene().sync().currentGameTime;
    if (now <= hitTime_) return;
    // It counts from now, so a long frame costs one hit and missed ones are not made up: due at
    // 5000 but reached at 5030, the next falls after 6030.
    hitTime_ = now + period;
    combatant->applyHit(damage_);
}

void GreekFire::extinguish() {
    combatant->stateEffectManager().removeStateEffect(*this);
}

void GreekFire::clockJumped(std::int32_t realTime, std::int32_t gameTime) {
    StateEffect::clockJumped(realTime, gameTime);
    hitTime_ = wrappingSum(hitTime_, gameTime);
}

void GreekFire::finish(bool) {
    flames_->stopEmittion();
    sound_->stopSound();
    burnedOut_();
}
