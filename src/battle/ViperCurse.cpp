/*
 * Weakens a combatant for a time and hurts it at intervals. begin applies the changes and adds the
 * sphere and the filter, update deals the hits, and finish takes back what begin did. Both read
 * the same constant strength_, so whatever is added to one needs its counterpart in the other.
 */
#include "battle/ViperCurse.h"

#include "base/Numbers.h"
#include "battle/Combatant.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/ViewManager.h"

namespace {
constexpr std::int32_t period = 1000;
}

void ViperCurse::begin() {
    lastFor(strength_.seconds * 1000);
    hitTime_ = now() + period;
    combatant->attackSpeed.apply(strength_.attackSpeed);
    combatant->speed.apply(strength_.movementSpeed);
    combatant->energyRegeneretion -= strength_.energyRegeneretion;

    sphere_ = CanvasSprites::add(*combatant->sprite(), CanvasGameRoot::LAYER_MAIN,
                                 {.point = Point3(combatant->view().centerProjectedPointOffset, -5),
                                  .projection = CanvasSprites::PROJECTION_OFFSET,
                                  .assetId = "Magic_Sphere0001",
                                  .offset = CanvasSprites::middleOf(scene(), "Magic_Sphere0001")});
    CanvasSprites::playLoop(*sphere_, "Magic_Sphere000", 1, 4, 6);
    sphere_->filter->applyFilterRGBA(0x55FF66FF);
    sphere_->matrix->scale(0.6, 0.6);
    // The sphere is behind the body, which hides most of it.
    body_ = combatant->view().mainSpriteHolder->filter->applyFilterRGB(0x90FF90);
}

void ViperCurse::stack(const StateEffect&) {
    // hitTime_ is left alone, so the hits keep their rhythm.
    lastFor(strength_.seconds * 1000);
}

void ViperCurse::update() {
    // Missed hits are not made up: with hitTime_ at 6000, an update at 6016 hits once and sets
    // 7016.
    if (now() <= hitTime_) return;
    hitTime_ = now() + period;
    combatant->applyHit(strength_.lifeHit);
}

void ViperCurse::clockJumped(std::int32_t realTime, std::int32_t gameTime) {
    StateEffect::clockJumped(realTime, gameTime);
    // Moves the next hit along with the clock: 6000 and a jump of 20000 give 26000.
    hitTime_ = wrappingSum(hitTime_, realTime);
}

void ViperCurse::finish(bool) {
    sphere_->destroy();
    body_->removeFilterFromAllMembers();
    // A factor of 0.5 is undone by applying 2.
    combatant->attackSpeed.apply(1 / strength_.attackSpeed);
    combatant->speed.apply(1 / strength_.movementSpeed);
    combatant->energyRegeneretion += strength_.energyRegeneretion;
}
