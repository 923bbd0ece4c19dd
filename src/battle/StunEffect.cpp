/*
 * Stuns a combatant, with stars, a looping animation and a sound for as long as it lasts. begin()
 * sets these up and finish() takes them down, relying on the base class to call it only after
 * begin().
 */
#include "battle/StunEffect.h"

#include <utility>

#include "battle/Combatant.h"
#include "battle/Effects.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/SoundPlayer.h"
#include "city/ViewManager.h"

namespace {
constexpr double overHead = 1.8;  // the heights of a middle
}

void StunEffect::begin() {
    combatant->stun();
    lastFor(duration_);
    if (byIce_) iceCurtain();

    const Point3& middle = *combatant->positionMiddleIsoPoint;
    // The place is worked out once, from where the victim stands now. With a middle 10 high, the
    // stars appear 18 above its point.
    stars_ =
        CanvasSprites::add(*combatant->sprite(), CanvasGameRoot::LAYER_MAIN,
                           {.point = {middle.x, middle.y, middle.z + overHead * combatant->zPointIsoMiddle},
                            .projection = CanvasSprites::PROJECTION_ISO,
                            .assetId = "unitdeploy1",
                            .offset = CanvasSprites::middleOf(scene(), "unitdeploy1"),
                            .sortPoint = {0, 10}});
    stars_->filter->applyFilterRGB(0x95D8FF);
    CanvasSprites::playLoop(*stars_, "unitdeploy", 1, 6, 5);
    sound_ = scene().soundManager->play(SceneSound::STUN, combatant->view().exampleSprite.get());
}

void StunEffect::stack(const StateEffect& newer) {
    const auto& stun = static_cast<const StunEffect&>(newer);
    // The time is counted anew, not added: with 4 seconds left, a new stun of 2 seconds ends in 2.
    lastFor(stun.duration_);  // which may be sooner than before
    if (stun.byIce_) iceCurtain();
}

void StunEffect::iceCurtain() {
    // Freezing twice would overwrite the list and lose the first filters, which finish() could
    // then no longer remove.
    if (ice_.empty()) ice_ = Effects::freeze(*combatant->view().mainSpriteHolder->filter);
}

void StunEffect::finish(bool canRecover) {
    for (const auto& filter : std::exchange(ice_, {})) filter->removeFilterFromAllMembers();
    if (canRecover) combatant->recoverFromStun();
    stars_->destroy();
    sound_->stopSound();
}
