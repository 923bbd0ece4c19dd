/*
 * Turns the combatant through poses() for a set time and shows it with a looping mark on the floor
 * and a sound. begin() creates both and finish() ends both.
 */
#include "battle/PossessEffect.h"

#include "battle/Combatant.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/SoundPlayer.h"
#include "city/UnitViewManager.h"

void PossessEffect::begin() {
    combatant->poses();
    lastFor(duration_);

    ViewManager& view = combatant->view();
    // Other views offer no place under their feet, so there the mark is set at the projected
    // middle, moved to the floor and scaled to the base: a half size of 1.5 gives 3.
    if (auto* unit = dynamic_cast<UnitViewManager*>(&view)) {
        mark_ = unit->addUnderFeet(CanvasGameRoot::LAYER_FLOOR, "possess_1");
    } else {
        const Point middle = view.centerProjectedPointOffset;
        mark_ = CanvasSprites::add(
            *combatant->sprite(), CanvasGameRoot::LAYER_FLOOR,
            {.point = {middle.x, middle.y + view.centerProjectedPointFloorProjectionOffset, 107},
             .projection = CanvasSprites::PROJECTION_OFFSET,
             .assetId = "possess_1",
             .offset = CanvasSprites::middleOf(scene(), "possess_1")});
        const double size = 2 * combatant->halfBaseSize;
        mark_->matrix->scale(size, size);
    }
    CanvasSprites::playLoop(*mark_, "possess_", 1, 8, 8);
    sound_ = scene().soundManager->play(SceneSound::POSSESS_EFFECT, view.exampleSprite.get());
}

void PossessEffect::stack(const StateEffect& newer) {
    // The cast needs the newer effect to be a PossessEffect as well; the mark and the sound of the
    // first one stay in use.
    lastFor(static_cast<const PossessEffect&>(newer).duration_);
}

void PossessEffect::finish(bool canRecover) {
    // Without canRecover the combatant is not turned back, but mark and sound end in either case.
    if (canRecover) combatant->disablePoses();
    mark_->destroy();
    sound_->stopSound();
}
