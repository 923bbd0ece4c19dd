#include "battle/FallingSpell.h"

#include "battle/BattleManager.h"
#include "battle/BattleSpellController.h"
#include "battle/Effects.h"
#include "battle/ParticleManager.h"
#include "city/SoundPlayer.h"

void FallingSpell::fall(const Ball& ball, Point aim, std::uint32_t aimColor) {
    targetCircle_ = battle.bsc->showTargetCircle(aim, aimColor);

    CanvasGameRoot& root = battle.root();
    const Point3 start{at.x + 25, at.y, 50};
    ball_ = Effects::makeProjectile(root, (ball.rootName + std::to_string(ball.first)).c_str(), start,
                                    CanvasGameRoot::LAYER_MAIN, ball.anchor);
    CanvasSprites::playLoop(*ball_, ball.rootName, ball.first, ball.last, 1);
    ball_->matrix->scale(ball.scale, ball.scale);
    if (ball.isIce) Effects::freeze(*ball_->filter);
    ParticleManager::of(root).pushLinearParticle(ball_, start, Point3(at), {.speed = 0.4, .rotate = true},
                                                 [this] {
                                                     land();
                                                     finish();
                                                 });
    root.soundManager->play(SceneSound::HURLING_AIR);
}

void FallingSpell::destroy() {
    if (!ball_) return;
    ball_->destroy();
    targetCircle_->destroy();
}
